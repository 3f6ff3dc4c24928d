import { buildDist } from './buildDist.js';
import { installPackages } from './setup.js';

await installPackages();
await buildDist();
console.log('The displays are in dist/');
