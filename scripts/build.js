import { buildDist } from './buildDist.js';
import { installPackages } from './setup.js';

await installPackages();
await buildDist();
