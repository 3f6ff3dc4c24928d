import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findChromium } from './scripts/chromium.js';
import { useOneFont } from './scripts/fonts.js';
import { MODULES } from './scripts/modules.js';
import * as stationCommands from './scripts/stationCommands.js';
import { generateWire } from './scripts/wire.js';

// A zone with daylight saving time, so that an hour read with the wrong offset fails a test.
process.env.TZ = 'Europe/Berlin';
process.env.FONTCONFIG_FILE = useOneFont();
await generateWire();

export default defineConfig({
  resolve: { alias: MODULES },
  // Found only during a run, these would reload the page under its tests.
  optimizeDeps: { include: ['knockout', 'rxjs', 'lit', 'd3-shape', 'dayjs', 'protobufjs/minimal.js'] },
  test: {
    // A busy machine makes the tests slower, not wrong.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 20_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['{src,hosts,scripts,e2e}/**/*.test.ts'],
          exclude: ['**/*.page.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'page',
          // After the others: side by side, the two take longer.
          sequence: { groupOrder: 1 },
          include: ['{src,hosts,displays}/**/*.page.test.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            commands: { ...stationCommands },
            provider: playwright({
              launchOptions: { executablePath: findChromium() },
              contextOptions: { locale: 'en-US', timezoneId: 'Europe/Berlin' },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});
