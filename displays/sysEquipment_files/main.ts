import { EquipmentApp } from '#pelori/app/EquipmentApp.ts';
import { wirePage } from '#pelori/app/wirePage.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';

wirePage(import.meta.url, systemShapes);
new EquipmentApp().run();
