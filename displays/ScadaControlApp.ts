import { wirePage } from '#pelori/app/wirePage.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';

/** For a site's own page with the summary of its SCADA controllers: `new ScadaControlApp(tableDefinition).run()`. */
export { ScadaControlApp } from '#pelori/app/ScadaControlApp.ts';

wirePage(import.meta.url, systemShapes, '../');
