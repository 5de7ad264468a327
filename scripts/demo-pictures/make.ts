// Makes the demo's photos, film and sounds anew: `node scripts/demo-pictures/make.ts`, or only what is named behind it
// (`everyday-07 film sounds`). It needs Blender 3.4 and `espeak-ng`, and some hours: the results are part of the repository, and
// nothing else needs either. What was traced once is kept for the next time; delete it there to have it traced again.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { ROOT } from '../folders.ts';
import { TEST_BROWSER } from '../test-browser.ts';
import { develop } from './develop.ts';
import { makeFilm } from './film.ts';
import { printPapers } from './print-papers.ts';
import { sharePicture } from './share-picture.ts';
import { makeSounds } from './sounds.ts';

const MEDIA = join(ROOT, 'apps/desktop/app/teammate/demo/media');
const TRACED = join(tmpdir(), 'lumivex-demo-pictures');
const PAPERS = join(TRACED, 'papers');
const FILM = join(TRACED, 'film');

const PHOTOS = [
  // There is no tenth.
  ...Array.from({ length: 24 }, (_, at) => at + 1)
    .filter((number) => number !== 10)
    .map((number) => `everyday-${String(number).padStart(2, '0')}`),
  'receipt-couch',
  'router',
  'm-trip-05',
  'm-trip-09',
  'm-trip-12',
  'm-trip-13',
];
const PHOTO_BYTES = 90_000;
const SMALL_BYTES = 14_000;

const asked = process.argv.slice(2);
const isAsked = (name: string): boolean => asked.length === 0 || asked.includes(name);

const browser = await chromium.launch(TEST_BROWSER);
try {
  mkdirSync(MEDIA, { recursive: true });
  await printPapers(browser, PAPERS);
  for (const name of PHOTOS.filter(isAsked)) {
    const photo = await develop(browser, traced(name), {
      ...sized(traced(name), 960),
      most: PHOTO_BYTES,
      grain: 5,
    });
    writeFileSync(join(MEDIA, `${name}.webp`), photo);
  }
  if (isAsked('small')) await makeSmallPhotos(browser);
  if (isAsked('sounds')) {
    for (const [name, bytes] of await makeSounds()) writeFileSync(join(MEDIA, name), bytes);
  }
  if (isAsked('film')) await filmAndStills(browser);
  if (isAsked('share')) writeFileSync(join(MEDIA, 'og-tiravel.jpg'), await sharePicture(browser, MEDIA));
} finally {
  await browser.close();
}

/** The PNG file of a photo. */
function traced(name: string): string {
  const file = join(TRACED, `${name}.png`);
  if (!existsSync(file)) trace(name, file);
  return file;
}

function trace(name: string, out: string): void {
  const script = join(import.meta.dirname, 'photo.py');
  const blender = ['-b', '--python-exit-code', '1', '--python', script, '--'];
  // In per cent of a photo's size, and samples of light for each pixel. What moves hides its noise.
  const quality = name === 'film' ? ['80', '8'] : ['115', '18'];
  const run = spawnSync('blender', [...blender, name, PAPERS, out, ...quality], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  if (run.status !== 0) throw new Error(`Blender couldn't trace ${name}`, { cause: run.error });
}

/** So many pixels on the longer side. */
function sized(file: string, side: number): { width: number } {
  const head = readFileSync(file).subarray(16, 24);
  const [width, height] = [head.readUInt32BE(0), head.readUInt32BE(4)];
  return { width: width > height ? side : Math.round((side * width) / height) };
}

/** All in one file, for lists: `manifest.json` says where each begins, and how long it is. */
async function makeSmallPhotos(browser: Browser): Promise<void> {
  const photos: Record<string, { start: number; length: number }> = {};
  const parts: Buffer[] = [];
  let start = 0;
  for (const name of PHOTOS) {
    const part = await develop(browser, traced(name), { ...sized(traced(name), 320), most: SMALL_BYTES });
    photos[`${name}.webp`] = { start, length: part.length };
    parts.push(part);
    start += part.length;
  }
  writeFileSync(join(MEDIA, 'sample-photos.bin'), Buffer.concat(parts));
  writeFileSync(join(MEDIA, 'manifest.json'), `${JSON.stringify({ photos }, null, 2)}\n`);
  const credits = {
    photos: Object.keys(photos),
    by: 'Lumivex',
    how: 'Traced by scripts/demo-pictures, for the demo. No photo of anybody else is in it, and nobody is shown.',
  };
  writeFileSync(join(MEDIA, 'sample-photos-credits.json'), `${JSON.stringify(credits, null, 2)}\n`);
}

async function filmAndStills(browser: Browser): Promise<void> {
  mkdirSync(FILM, { recursive: true });
  trace('film', FILM);
  const sound = join(MEDIA, 'snd-phone-bed.m4a');
  for (const container of ['mp4', 'webm'] as const) {
    writeFileSync(
      join(MEDIA, `ph-film.${container}`),
      await makeFilm(browser, { folder: FILM, sound, container }),
    );
  }
  for (const [name, frame] of [
    ['ph-film-poster', '000'],
    ['ph-film-still', '120'],
  ]) {
    const print = { width: 768, most: PHOTO_BYTES };
    writeFileSync(join(MEDIA, `${name}.webp`), await develop(browser, join(FILM, `${frame}.png`), print));
  }
}
