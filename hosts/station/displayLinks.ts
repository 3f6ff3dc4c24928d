/** A display as the touch panel's configuration names it; false for one that only the main window can show. */
const display = (Title: string, Url: string, AllowOtp = true) => ({
  Title,
  Url,
  AlarmGroup: `${Title.replace(/\W/g, '')}_almgrp`,
  AllowOtp,
});

/**
 * The point goes into the query unescaped, so it must hold no characters that have a meaning
 * there. The alarm group comes from the title, not from the point: Well 2 gives Well2_almgrp, the
 * key by which touchPanel.ts looks up its alarms.
 */
const equipment = (Title: string, point: string) => display(Title, `sysEquipment.htm?kyvequippoint=${point}`);

/**
 * Index 0 gives the title Well 1 and the point Well01. The zero is fixed text, so a tenth well
 * would become Well010.
 */
const wells = Array.from({ length: 9 }, (_, index) => equipment(`Well ${index + 1}`, `Well0${index + 1}`));
/**
 * Ovens count from 0 in title and point alike: Oven 0 stands for OvenCap00.
 */
const ovens = Array.from({ length: 3 }, (_, index) => equipment(`Oven ${index}`, `OvenCap0${index}`));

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
      AssociatedDisplay: 'sysEquipment.htm?kyvequippoint=$OIL',
      AlarmGroup: 'Oil_almgrp',
      DisplayLinks: [...wells, equipment('PUMP-WG030-SUP001', 'pumpwg030sup001')],
    },
    {
      Title: 'Calvessa',
      AssociatedDisplay: 'sysEquipment.htm?kyvequippoint=$OVEN',
      AlarmGroup: 'Oven_almgrp',
      DisplayLinks: ovens,
    },
    {
      Title: 'Durnaby',
      AssociatedDisplay: 'sysEquipment.htm?kyvequippoint=$METER',
      AlarmGroup: '',
      DisplayLinks: [],
    },
  ],
};
