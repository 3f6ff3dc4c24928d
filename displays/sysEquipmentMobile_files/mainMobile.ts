import { EquipmentApp } from '#pelori/app/EquipmentApp.ts';
import { wirePage } from '#pelori/app/wirePage.ts';

wirePage(import.meta.url);
new EquipmentApp().run();
