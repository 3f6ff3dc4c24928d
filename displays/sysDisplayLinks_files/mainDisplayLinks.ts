import { wirePage } from '#pelori/app/wirePage.ts';
import { DisplayLinksApp } from '#pelori/displaylinks/DisplayLinksApp.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';

wirePage(import.meta.url, systemShapes);
const app = new DisplayLinksApp();
// The station calls its `setUnit`.
Object.assign(globalThis, { DisplayLinks: app });
app.run();
