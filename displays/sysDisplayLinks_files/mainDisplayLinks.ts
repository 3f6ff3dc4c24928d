import { DisplayLinksApp } from '#pelori/displays/displaylinks/DisplayLinksApp.ts';
import { wirePage } from '#pelori/wirePage.ts';

wirePage(import.meta.url);
const app = new DisplayLinksApp();
// The station calls its `setUnit`.
Object.assign(globalThis, { DisplayLinks: app });
app.run();
