import { writeFileSync } from 'node:fs';
import { resolve } from 'node:path';

const FILE = resolve('node_modules/.fonts.conf');

/**
 * Tells fontconfig of one font and no other, and returns the file that says so. What a test measures in a page then
 * doesn't hang on the machine; the font is wide, so that what fits with it fits with others.
 */
export function useOneFont() {
  writeFileSync(
    FILE,
    `<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig>
  <dir>${resolve('node_modules/dejavu-fonts-ttf/ttf')}</dir>
  <cachedir prefix="xdg">fontconfig</cachedir>
  <match target="pattern">
    <edit name="family" mode="assign" binding="strong"><string>DejaVu Sans</string></edit>
  </match>
</fontconfig>
`,
  );
  return FILE;
}
