import { spawn } from 'node:child_process';
import { stripVTControlCharacters } from 'node:util';
import { installChromium, installPackages } from './setup.js';

/** Runs a check beside others, and shows its output only if it fails. */
function check(name, command, ...args) {
  return new Promise((resolve) => {
    const started = Date.now();
    const child = spawn(`node_modules/.bin/${command}`, args, {
      env: { ...process.env, FORCE_COLOR: '1' },
    });
    let output = '';
    child.stdout.on('data', (data) => (output += data));
    child.stderr.on('data', (data) => (output += data));
    child.on('close', (code) => {
      const plain = stripVTControlCharacters(output);
      const seconds = ((Date.now() - started) / 1000).toFixed(1);
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'}  ${name} (${seconds} s)`);
      if (code !== 0) console.log(process.stdout.isTTY ? output : plain);
      else for (const [count] of plain.matchAll(/^ +(Test Files|Tests) .*/gm)) console.log(count);
      resolve(code === 0);
    });
  });
}

await installPackages();
installChromium();
const results = await Promise.all([
  check('format and lint', 'biome', 'ci', '.'),
  check('types', 'tsc'),
  check('tests', 'vitest', 'run', '--reporter=minimal', ...process.argv.slice(2)),
]);
process.exitCode = results.every(Boolean) ? 0 : 1;
