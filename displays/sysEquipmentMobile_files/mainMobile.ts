import { EquipmentApp } from '#pelori/EquipmentApp.ts';
import { wirePage } from '#pelori/wirePage.ts';

wirePage(import.meta.url);
new EquipmentApp().run();
