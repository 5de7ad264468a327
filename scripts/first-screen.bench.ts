// The bytes that a person waits for: what the first screen loads, compressed.

import { readdirSync, readFileSync } from 'node:fs';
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
  {
    name: 'scripts for the first card of the public home, compressed (KB; reference: for the sign-in page)',
    run: firstCard,
  },
];

/** A visitor waits for no more than somebody who signs in. */
function firstCard(): Figures {
  const [ours, reference] = ['feed-screen', 'outer-auth'].map(outerScreen);
  return { ours: ours!, reference: reference!, aim: { under: reference! } };
}

/** What stands around such a screen comes with it. */
function outerScreen(name: string): number {
  const assets = join(DIST, 'app', 'assets');
  const begun = readdirSync(assets).filter((file) =>
    [name, 'outer-screens', 'index'].some((one) => new RegExp(`^${one}-[\\w-]{8}\\.js$`).test(file)),
  );
  const files = new Set(begun.map((file) => join(assets, file)));
  for (const file of files) {
    for (const path of importedBy(file)) files.add(join(assets, path));
  }
  return [...files].reduce((sum, file) => sum + gzipSync(readFileSync(file)).length / 1024, 0);
}

/** The start page with the scripts and styles that it names or fetches ahead for that screen, and what these import at once. */
async function firstScreen(screen: 'drive' | 'page') {
  const app = join(DIST, 'app');
  const html = readFileSync(join(app, 'index.html'), 'utf8');
  const ahead = /\((\{"page":.*?\}), (?:true|false)\)<\/script>/.exec(html);
  if (!ahead) throw new Error('the start page fetches no screen ahead');
  const fetched = (JSON.parse(ahead[1]!) as Record<string, string[]>)[screen]!;
  // A tag with the names of files that come later loads none.
  const loaded = html.matchAll(/<(?:script|link)\b[^>]*"\/(assets\/[\w.-]+\.(?:js|css))"/g);
  const named = Array.from(loaded, ([, path]) => path!);
  const files = new Set(['index.html', ...named, ...fetched].map((path) => join(app, path)));
  for (const file of files) {
    if (!file.endsWith('.js')) continue;
    for (const path of importedBy(file)) files.add(join(app, 'assets', path));
  }
  return sizes([...files], 250);
}

function importedBy(file: string): string[] {
  const names = readFileSync(file, 'utf8').matchAll(/(?:from|import)\s*["']\.\/([\w.-]+)["']/g);
  return [...names].map(([, path]) => path!);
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
