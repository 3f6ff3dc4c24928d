import { loadServer } from './loadServer.js';
import { installPackages } from './setup.js';

await installPackages();
const { build } = await import('vite');
const [StationServer] = await Promise.all([loadServer(), build({ logLevel: 'warn' })]);
const server = await StationServer.start({ port: Number(process.env.PORT || 8080) });
console.log(`The displays are at ${server.url}/station/`);
