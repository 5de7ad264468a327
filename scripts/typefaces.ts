// The program's own typefaces. Screens and pages link one stylesheet; a browser fetches only the scripts that a page is
// written in.
import { copyFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { TYPEFACES } from '../shared/page/typefaces.ts';
import { ROOT } from './folders.ts';

/** Writes `fonts.css` into the build's folder, and the files that it names beside it. */
export function typefaces(): Plugin {
  return {
    name: 'typefaces',
    writeBundle({ dir = '' }) {
      const folder = join(dir, 'fonts');
      mkdirSync(folder, { recursive: true });
      const sheets = Object.entries(TYPEFACES).flatMap(([family, name]) => {
        const home = join(ROOT, 'node_modules/@fontsource-variable', name);
        copyFileSync(join(home, 'LICENSE'), join(folder, `${name}-license.txt`));
        // Not every family has italics.
        return ['wght.css', 'wght-italic.css']
          .filter((sheet) => existsSync(join(home, sheet)))
          .map((sheet) =>
            readFileSync(join(home, sheet), 'utf8')
              .replaceAll(`'${family} Variable'`, `'${family}'`)
              // Late letters would move the lines that somebody has begun to read.
              .replaceAll('font-display: swap', 'font-display: fallback')
              .replace(/url\(\.\/files\/([\w-]+\.woff2)\)/g, (_, file: string) => {
                copyFileSync(join(home, 'files', file), join(folder, file));
                return `url(fonts/${file})`;
              }),
          );
      });
      writeFileSync(join(dir, 'fonts.css'), sheets.join('\n'));
    },
  };
}
