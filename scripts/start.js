import { buildDist } from './buildDist.js';
import { buildGallery } from './buildGallery.js';
import { buildConsole } from './buildPage.js';
import { loadServer } from './loadServer.js';
import { installPackages } from './setup.js';

await installPackages();
const [StationServer] = await Promise.all([loadServer(), buildDist(), buildGallery(), buildConsole()]);
const server = await StationServer.start({ port: Number(process.env.PORT || 8080), host: process.env.HOST });
console.log(`The displays are at ${server.url}/station/`);
