import { spawn } from 'node:child_process';
import { installChromium, installPackages } from './setup.js';

/** Runs a check with its output held back, so that several can run side by side. */
function check(name, command, ...args) {
  return new Promise((resolve) => {
    const started = Date.now();
    const child = spawn(`node_modules/.bin/${command}`, args, {
      env: process.stdout.isTTY ? { ...process.env, FORCE_COLOR: '1' } : process.env,
    });
    let output = '';
    child.stdout.on('data', (data) => (output += data));
    child.stderr.on('data', (data) => (output += data));
    child.on('close', (code) => {
      console.log(
        `${code === 0 ? 'ok' : 'FAILED'}  ${name} (${((Date.now() - started) / 1000).toFixed(1)} s)`,
      );
      if (code !== 0 || name === 'tests') console.log(output);
      resolve(code === 0);
    });
  });
}

await installPackages();
installChromium();
const results = await Promise.all([
  check('format and lint', 'biome', 'ci', '.'),
  check('types', 'tsc'),
  check('tests', 'vitest', 'run', ...process.argv.slice(2)),
]);
process.exitCode = results.every(Boolean) ? 0 : 1;
