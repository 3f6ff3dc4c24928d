import { connectPage } from '#hosts/plant/connectPage.ts';
import { Plant } from '#hosts/plant/Plant.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { MobileHostDouble } from './MobileHostDouble.ts';
import { plantAnswers } from './plantAnswers.ts';

// Put into the mobile page before its own scripts: an app with a simulated plant behind it.
const mobileApp = new MobileHostDouble(plantAnswers(connectPage(new Plant())));
Object.assign(globalThis, { mobileApp, [EquipmentAppOptions.pluginName]: mobileApp.createHost() });
