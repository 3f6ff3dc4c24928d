import { execFileSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { findChromium } from './chromium.js';
import { generateWire } from './wire.js';

const INSTALLED = 'node_modules/.package-lock.json';

/** Runs a command and passes its output on. */
export function run(command, ...args) {
  execFileSync(command, args, { stdio: 'inherit' });
}

/** Installs the packages of the lock file and generates the wire's code, unless they are in place. */
export async function installPackages() {
  const current =
    existsSync(INSTALLED) && statSync(INSTALLED).mtimeMs >= statSync('package-lock.json').mtimeMs;
  if (!current) run('npm', 'ci', '--no-audit', '--no-fund');
  await generateWire();
}

/** Installs Debian's Chromium where that is possible, unless there is one. */
export function installChromium() {
  if (findChromium()) return;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-qq', '-y', '--no-install-recommends', 'chromium');
  } else {
    throw new Error('The tests need Chromium: install it, or set CHROMIUM to its path.');
  }
}
