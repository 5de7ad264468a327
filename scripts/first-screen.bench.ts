// The bytes that a person waits for: what the first screen loads, and the page runtime, compressed.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { DIST } from './folders.ts';

export const measures = [
  {
    name: 'first screen, compressed (KB; reference: as it lies on disk)',
    run: async () => sizes(firstScreenFiles(), 'under 250 KB'),
  },
  {
    name: 'page runtime, compressed (KB; reference: as it lies on disk)',
    run: async () => sizes([join(DIST, 'static/iframe-preload.js')], 'under 150 KB'),
  },
];

/** The start page with the scripts and styles that it names. */
function firstScreenFiles(): string[] {
  const app = join(DIST, 'app');
  const html = readFileSync(join(app, 'index.html'), 'utf8');
  const named = [...html.matchAll(/(?:src|href)="(\/assets\/[^"]+\.(?:js|css))"/g)].map((match) => match[1]!);
  return [join(app, 'index.html'), ...named.map((path) => join(app, path))];
}

function sizes(files: string[], aim: string): { ours: number; reference: number; aim: string } {
  const texts = files.map((file) => readFileSync(file));
  const kb = (sum: number, part: Uint8Array): number => sum + part.length / 1024;
  return { ours: texts.map((text) => gzipSync(text)).reduce(kb, 0), reference: texts.reduce(kb, 0), aim };
}
