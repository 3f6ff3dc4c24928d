/**
 * The pictures that displays name, on a grid of 24 by 24. Lines take the quiet ink of the theme; a colour that a state
 * needs is named in braces.
 */
export const PICTURES = {
  'home.png': '<path d="M3 11.5 12 4l9 7.5M5.5 9.5V20h13V9.5M10 20v-6h4v6"/>',
  'up.png': '<path d="M12 20V5m-6 6 6-6 6 6"/>',
  'left.png': '<path d="m14.5 5-7 7 7 7"/>',
  'right.png': '<path d="m9.5 5 7 7-7 7"/>',
  'arrowright.svg': '<path d="m9.5 5 7 7-7 7"/>',
  'close.png': '<path d="m6 6 12 12M18 6 6 18"/>',
  'pin.png': '<path d="M9 3h6l-1 6.5 3.5 3.5h-11L10 9.5zM12 13v8"/>',
  'asset.png': '<path d="M2.5 21h19M4.5 21V9l5 3.5V9l5 3.5V4h5v17"/>',
  'list.png': '<path d="M9 6h11M9 12h11M9 18h11M4.5 6v.01m0 5.99v.01m0 5.99v.01"/>',
  'save-light.png': '<path d="M4 4h12.5L20 7.5V20H4zM8 4v5h7V4M7.5 20v-6.5h9V20"/>',
  'edit-light.png': '<path d="M4 20v-4L15.5 4.5l4 4L8 20zM13 7l4 4"/>',
  'copy-light.png': '<rect x="8" y="8" width="12" height="12" rx="1.5"/><path d="M16 8V4H4v12h4"/>',
  'delete-light.png': '<path d="M4 6.5h16M9 6.5V4h6v2.5M6 6.5 7 20h10l1-13.5M10 10.5v6m4-6v6"/>',
  'clear-light.png': '<path d="M9 19.5 3.5 14 14 3.5l6.5 6.5L11 19.5zM8 9.5l6.5 6.5M9 19.5h11.5"/>',
  'user.png': '<circle cx="12" cy="8" r="4"/><path d="M4 20.5c.8-4 4-6 8-6s7.2 2 8 6"/>',
  'quorvant.svg':
    '<path fill="{ink}" stroke="none" d="M11 3v8H3a8 8 0 0 1 8-8zm2 0h8v8h-8zM3 13h8v8H3zm10 0h8a8 8 0 0 1-8 8z"/>',
  'locked-light.png':
    '<rect x="5" y="11" width="14" height="9" rx="1.5"/><path d="M8 11V8a4 4 0 0 1 8 0v3"/>',
  'unlocked-light.png':
    '<rect x="5" y="11" width="14" height="9" rx="1.5"/><path d="M8 11V7a4 4 0 0 1 7.7-1.5"/>',
  'map-pin.png':
    '<path d="M12 21s7-6.2 7-11a7 7 0 0 0-14 0c0 4.8 7 11 7 11z"/><circle cx="12" cy="10" r="2.5"/>',
  'displaylinks_left.png': '<path d="m14.5 5-7 7 7 7"/>',
  'displaylinks_right.png': '<path d="m9.5 5 7 7-7 7"/>',
  'displaylinks_system.png':
    '<rect x="3" y="4" width="18" height="12.5" rx="1.5"/><path d="M12 16.5V20m-4 0h8"/>',
  'displaylinks_favourites.png':
    '<path d="m12 3.5 2.6 5.4 5.9.8-4.3 4.1 1 5.9-5.2-2.8-5.2 2.8 1-5.9L3.5 9.7l5.9-.8z"/>',
  'send_up.png': '<path d="M4 20h16M12 16V4m-5 5 5-5 5 5"/>',

  'equipment-icons/boiler.png':
    '<rect x="5" y="3" width="14" height="14" rx="3"/><path d="M8 17v4m8-4v4M12 14a2.8 2.8 0 0 1-2.8-2.8C9.2 9 11.5 8.5 12 6c1.5 1.5 2.8 3 2.8 5.2A2.8 2.8 0 0 1 12 14z"/>',
  'equipment-icons/burner.png':
    '<path d="M4 21h16M12 17.5a5 5 0 0 1-5-5C7 9 11 7.5 12 3c3 2.5 5 6 5 9.5a5 5 0 0 1-5 5z"/>',
  'equipment-icons/default.png':
    '<rect x="4" y="4" width="16" height="16" rx="2"/><circle cx="12" cy="12" r="3"/>',
  'equipment-icons/enterprise.png': '<path d="M2.5 21h19M4.5 21V4h9v17M13.5 10h6v11M8 8h2m-2 4h2m-2 4h2"/>',
  'equipment-icons/equipment-generic.png':
    '<path d="m12 3 8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9"/>',
  'equipment-icons/fault.png': '<path d="M12 4 21.5 20h-19zM12 10v5m0 2.5v.01"/>',
  'equipment-icons/gas-chromatograph.png':
    '<path d="M3 3v18h18M6.5 17.5 8 13l1.5 4.5L12.5 5l3 12.5 1.5-3 1.5 3"/>',
  'equipment-icons/gas-wellfield.png':
    '<path d="M2 21h20M4 21l3-10 3 10M5.2 17h3.6M12.5 21 16.5 5l4 16M14 15h5"/>',
  'equipment-icons/gas-wellhead.png':
    '<path d="M7 21h10M12 21V7M9 4h6M12 4v3M5 10v7l7-3.5 7 3.5v-7l-7 3.5z"/>',
  'equipment-icons/gateway.png':
    '<rect x="3" y="14" width="18" height="7" rx="1.5"/><path d="M7 17.5v.01m4-.01v.01M12 14v-3.5M8.8 7.5a4.5 4.5 0 0 1 6.4 0M6 4.5a8.5 8.5 0 0 1 12 0"/>',
  'equipment-icons/meter.png':
    '<circle cx="12" cy="12" r="9"/><path d="m12 13 4-5M7 13v.01M12 6.5v.01M17 13v.01"/>',
  'equipment-icons/oven.png':
    '<rect x="4" y="3" width="16" height="18" rx="2"/><path d="M4 8.5h16M8 5.8v.01m4-.01v.01"/><rect x="8" y="12" width="8" height="5" rx="1"/>',
  'equipment-icons/pipeline.png': '<path d="M2 9h20M2 15h20M7 6.5v11M17 6.5v11"/>',
  'equipment-icons/plant-meter.png':
    '<circle cx="12" cy="9" r="6"/><path d="m12 10 2.5-3M12 15v5M2.5 20h19M5 17.5v5m14-5v5"/>',
  'equipment-icons/point.png': '<circle cx="12" cy="12" r="8.5"/><circle cx="12" cy="12" r="2.5"/>',
  'equipment-icons/pressure-sensor.png':
    '<circle cx="12" cy="9.5" r="6.5"/><path d="M12 16v5M8 21h8M10.5 13V6.5h2a2 2 0 0 1 0 4h-2"/>',
  'equipment-icons/rtu.png':
    '<rect x="5" y="3" width="14" height="18" rx="1.5"/><path d="M9 7.5h6M9 11.5h6M9 16.5v.01m3-.01v.01m3-.01v.01"/>',
  'equipment-icons/run.png': '<path d="M3.5 6v12M20.5 6v12M3.5 12h13m-4-4 4 4-4 4"/>',
  'equipment-icons/site.png':
    '<path d="M12 21s7-6.2 7-11a7 7 0 0 0-14 0c0 4.8 7 11 7 11z"/><path d="M9.5 12.5V10L12 8l2.5 2v2.5z"/>',
  'equipment-icons/temperature.png':
    '<path d="M14.5 13.5V5.5a2.5 2.5 0 0 0-5 0v8a4.5 4.5 0 1 0 5 0zM12 9v8"/>',
  'equipment-icons/unknown.png':
    '<rect x="4" y="4" width="16" height="16" rx="2"/><path d="M9.5 10a2.5 2.5 0 1 1 3.7 2.2c-.8.5-1.2.9-1.2 1.6m0 2.7v.01"/>',
  'equipment-icons/valve.png': '<path d="M3 8v10l9-5 9 5V8l-9 5zM12 13V5.5M8.5 5.5h7"/>',
  'equipment-icons/zone.png':
    '<path d="M4 8V4h4m8 0h4v4m0 8v4h-4m-8 0H4v-4"/><circle cx="12" cy="12" r="3"/>',

  'icons/battery_charge.svg': battery('<path d="M8 12h6m-3-3v6"/>'),
  'icons/battery_discharge.svg': battery('<path d="M8 12h6"/>'),
  'icons/battery_hold.svg': battery('<path d="M9.5 9.5v5m3-5v5"/>'),
  'icons/complete.svg': '<path d="m4.5 12.5 5 5 10-10.5"/>',
  'icons/disabled.svg': '<circle cx="12" cy="12" r="8.5"/><path d="m6 6 12 12"/>',
  'icons/edit.svg': '<path d="M4 20v-4L15.5 4.5l4 4L8 20zM13 7l4 4"/>',
  'icons/fail.svg':
    '<g stroke="{critical}"><circle cx="12" cy="12" r="8.5"/><path d="m9 9 6 6m0-6-6 6"/></g>',
  'icons/good.svg': '<circle cx="12" cy="12" r="8.5"/><path d="m8 12.5 2.8 2.8L16 9.5"/>',
  'icons/legend_blue.svg': '<rect x="5" y="5" width="14" height="14" rx="2" fill="{blue}" stroke="none"/>',
  'icons/legend_orange.svg':
    '<rect x="5" y="5" width="14" height="14" rx="2" fill="{orange}" stroke="none"/>',
  'icons/marginal.svg': '<path stroke="{important}" d="M12 4 21.5 20h-19zM12 10v5m0 2.5v.01"/>',
  'icons/running.svg': '<path fill="{ink}" d="M7.5 5v14L19 12z"/>',
  'icons/saving.svg': '<path d="M12 4v11m-4.5-4.5L12 15l4.5-4.5M4.5 20h15"/>',
  'icons/scheduled.svg': '<circle cx="12" cy="12" r="8.5"/><path d="M12 7v5l3.5 2"/>',
  'icons/status_01_initial.svg': progress('M12 12V3.5a8.5 8.5 0 0 1 8.5 8.5z'),
  'icons/status_02_prelim.svg': progress('M12 3.5a8.5 8.5 0 0 1 0 17z'),
  'icons/status_03_final.svg': '<circle cx="12" cy="12" r="8.5" fill="{ink}"/>',
  'icons/unknown.svg':
    '<circle cx="12" cy="12" r="8.5"/><path d="M9.5 10a2.5 2.5 0 1 1 3.7 2.2c-.8.5-1.2.9-1.2 1.6m0 2.7v.01"/>',
  'icons/urgent.svg':
    '<g stroke="{critical}"><rect x="3.5" y="3.5" width="17" height="17" rx="2"/><path d="M12 7.5v6m0 3v.01"/></g>',
};

function battery(sign) {
  return `<rect x="3" y="6.5" width="16" height="11" rx="1.5"/><path d="M21.5 10.5v3"/>${sign}`;
}

function progress(path) {
  return `<circle cx="12" cy="12" r="8.5"/><path fill="{ink}" d="${path}"/>`;
}
