import { EquipmentApp } from '#pelori/app/EquipmentApp.ts';
import { wirePage } from '#pelori/app/wirePage.ts';
import { keepPlace } from '#pelori/page/keepPlace.ts';
import { mobileShapes } from '#pelori/shapes/mobileShapes.ts';

// A plain script: an app's web view opens the page from its files, where modules don't load.
wirePage((document.currentScript as HTMLScriptElement).src, mobileShapes);
keepPlace();
new EquipmentApp().run();
