/** A display as the touch panel's configuration names it; false for one that only the main window can show. */
const display = (Title: string, Url: string, AllowOtp = true) => ({
  Title,
  Url,
  AlarmGroup: `${Title.replace(/\W/g, '')}_almgrp`,
  AllowOtp,
});

const equipment = (Title: string, point: string) => display(Title, `/station/point/${point}`);

const wells = Array.from({ length: 9 }, (_, index) => equipment(`Well ${index + 1}`, `Well0${index + 1}`));
const caps = Array.from({ length: 6 }, (_, index) =>
  equipment(`Oven cap ${index + 1}`, `OvenCap0${index + 1}`),
);

/** The display links of a small plant. */
export const displayLinks = {
  Title: 'Demonstration plant',
  AlarmGroup: 'Plant_almgrp',
  SystemLink: {
    AssociatedDisplay: null,
    DisplayLinks: [
      display('Alarm summary', 'sysAlarmSummary.htm'),
      display('Event summary', 'sysEventSummary.htm'),
      display('System status', 'sysStatus.htm', false),
    ],
  },
  AssetLinks: [
    {
      Title: 'Oil and Gas',
      AssociatedDisplay: '/station/point/$OIL',
      AlarmGroup: 'Oil_almgrp',
      DisplayLinks: [...wells, equipment('PUMP-WG030-SUP001', 'pumpwg030sup001')],
    },
    {
      Title: 'Calvessa',
      AssociatedDisplay: '/station/point/$OVEN',
      AlarmGroup: 'Oven_almgrp',
      DisplayLinks: caps,
    },
    { Title: 'Durnaby', AssociatedDisplay: '/station/point/$METER', AlarmGroup: '', DisplayLinks: [] },
  ],
};
