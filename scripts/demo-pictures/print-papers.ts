// Draws the papers of the demo's photos, each as a PNG file.
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { TYPEFACES } from '../../shared/page/typefaces.ts';
import { ROOT } from '../folders.ts';
import { PAPERS } from './papers.ts';

/**
 * Lays each entry of PAPERS out as an HTML document at its own viewport size and saves a
 * screenshot of it as a PNG in the folder. One page serves them in turn, so the loop has to stay
 * sequential: the next setContent would replace a paper before it is shot. The font rules are
 * built once, ahead of the loop, and go into each document.
 */
export async function printPapers(browser: Browser, folder: string): Promise<void> {
  mkdirSync(folder, { recursive: true });
  const page = await browser.newPage();
  const faces = typefaces();
  for (const [name, { size, look = '', body }] of Object.entries(PAPERS)) {
    await page.setViewportSize({ width: size[0], height: size[1] });
    await page.setContent(`<!doctype html><meta charset="utf-8"><style>${faces}
      *{box-sizing:border-box}body{margin:0;height:100vh;overflow:hidden}.row{display:flex;justify-content:space-between;margin:0}${look}</style>${body}`);
    // Fonts load asynchronously even from data URLs; without this wait a paper could be shot in a
    // fallback face.
    await page.evaluate(() => document.fonts.ready);
    await page.screenshot({ path: join(folder, `${name}.png`) });
  }
  await page.close();
}

/** In the page itself: it may read no file. */
export function typefaces(): string {
  return Object.entries(TYPEFACES)
    .map(([family, name]) => {
      const file = join(
        ROOT,
        `node_modules/@fontsource-variable/${name}/files/${name}-latin-wght-normal.woff2`,
      );
      const bytes = readFileSync(file).toString('base64');
      // The weight range lets one variable font file serve each weight from 100 to 900.
      return `@font-face{font-family:'${family}';font-weight:100 900;src:url(data:font/woff2;base64,${bytes})}`;
    })
    .join('');
}
