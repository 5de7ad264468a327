// The bytes that a person waits for: what the first screen loads, compressed.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Figures } from '#shared/measure.ts';
import { DIST } from './folders.ts';

export const measures = [
  {
    name: 'first screen with the drive, compressed (KB; reference: as it lies on disk)',
    run: () => firstScreen('drive'),
  },
  {
    name: 'first screen with a page, compressed (KB; reference: as it lies on disk)',
    run: () => firstScreen('page'),
  },
];

/** The start page with the scripts and styles that it names or fetches ahead for that screen, and what these import at once. */
async function firstScreen(screen: 'drive' | 'page') {
  const app = join(DIST, 'app');
  const html = readFileSync(join(app, 'index.html'), 'utf8');
  const ahead = /\((\{"page":.*?\})\)<\/script>/.exec(html);
  if (!ahead) throw new Error('the start page fetches no screen ahead');
  const fetched = (JSON.parse(ahead[1]!) as Record<string, string[]>)[screen]!;
  const named = html.replace(ahead[0], '').match(/assets\/[\w.-]+\.(?:js|css)/g) ?? [];
  const files = new Set(['index.html', ...named, ...fetched].map((path) => join(app, path)));
  for (const file of files) {
    if (!file.endsWith('.js')) continue;
    for (const [, path] of readFileSync(file, 'utf8').matchAll(/(?:from|import)\s*["']\.\/([\w.-]+)["']/g)) {
      files.add(join(app, 'assets', path!));
    }
  }
  return sizes([...files], 250);
}

function sizes(files: string[], under: number): Figures {
  const texts = files.map((file) => readFileSync(file));
  const kb = (sum: number, part: Uint8Array): number => sum + part.length / 1024;
  return {
    ours: texts.map((text) => gzipSync(text)).reduce(kb, 0),
    reference: texts.reduce(kb, 0),
    aim: { under },
  };
}
