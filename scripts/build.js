import { installPackages } from './setup.js';

await installPackages();
const { build } = await import('vite');
await build();
