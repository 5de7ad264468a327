// A film and a sound are dragged on their slide and go to another deck, which keeps them; the one who presents starts the sound and
// turns on by remote control.
import { copyFileSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { FrameLocator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';

/**
 * Each string becomes one slide, in the order given, inside a deck that loads its own player
 * script.
 */
const deckWith = (...slides: string[]) => `<!doctype html><html><head><title>Talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css">
<script defer src="/static/presentation/presentation-widget.js"></script></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>${slides
  .map((slide) => `<section data-lumivex-slide data-lumivex-canvas>${slide}</section>`)
  .join('')}</div></body></html>`;
/**
 * The places of film and sound are written as plain percentages, since a test later waits for the
 * old ones to vanish from the file.
 */
const RIVERS = deckWith(
  `<video id="film" data-lumivex-box controls src="media/flow.webm" style="left:10%;top:10%;width:40%;height:40%"></video>
<div id="sound" data-lumivex-box data-veskarune-audio style="left:10%;top:70%;width:50%;height:12%"><audio controls src="media/tone.wav" style="width:100%"></audio></div>`,
  '<div data-lumivex-box style="left:6%;top:9%;width:88%;height:16%"><h2>Second</h2></div>',
);

let program: Program;
let page: Page;
let frame: FrameLocator;
/**
 * A function, because program is not assigned before beforeAll.
 */
const fileOf = (deck: string) => join(program.workspace, deck, 'index.html');

beforeAll(async () => {
  program = await startProgram();
  for (const [deck, html] of [
    ['Rivers', RIVERS],
    [
      'Lakes',
      deckWith('<div data-lumivex-box style="left:6%;top:9%;width:88%;height:16%"><h2>Lakes</h2></div>'),
    ],
  ] as const) {
    mkdirSync(join(program.workspace, deck, 'media'), { recursive: true });
    writeFileSync(fileOf(deck), html);
  }
  // The source path is relative to the working directory, so the tests have to be started from the
  // root of the repository.
  copyFileSync(
    'apps/desktop/app/teammate/demo/media/ph-film.webm',
    join(program.workspace, 'Rivers/media/flow.webm'),
  );
  // 80,000 samples at 4000 a second last 20 seconds, long enough to find the sound still playing
  // after a press.
  writeFileSync(join(program.workspace, 'Rivers/media/tone.wav'), silence(80_000));
  page = await program.open({ width: 1400, height: 900 });
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
}, 60_000);
afterAll(() => program?.end());

async function open(deck: string): Promise<void> {
  await page.goto(new URL(`/app/~local/${deck}/index.html`, page.url()).href);
  frame = page.frameLocator('iframe[src*="mode=edit"]');
  await frame.locator('[data-lxp-on-stage]').waitFor();
  await frame.locator('#lx-stage-size').waitFor({ state: 'attached' });
  // The mouse works with coordinates, so nothing may be measured until the slide has its size. A
  // width above 400 pixels shows that it has been laid out.
  await expect
    .poll(async () => (await frame.locator('[data-lxp-on-stage]').boundingBox())!.width)
    .toBeGreaterThan(400);
}

/** At shares of the element's size. */
async function drag(selector: string, x: number, y: number, by: number): Promise<number> {
  // Boxes of elements in a frame are given in coordinates of the whole page, which is what
  // page.mouse expects.
  const box = (await frame.locator(selector).boundingBox())!;
  const [left, top] = [box.x + x * box.width, box.y + y * box.height];
  await page.mouse.move(left - 3, top);
  await page.mouse.move(left, top);
  await page.mouse.down();
  await page.mouse.move(left + by, top, { steps: 5 });
  await page.mouse.up();
  // Gives the distance that the element really moved, which may differ from the distance of the
  // mouse.
  return Math.round((await frame.locator(selector).boundingBox())!.x - box.x);
}

/**
 * The film is the media element itself, while the sound is a box around one, so an audio element
 * inside comes first.
 */
const isPlaying = (selector: string) =>
  frame.locator(selector).evaluate((el) => !((el.querySelector('audio') ?? el) as HTMLMediaElement).paused);

test('a film moves by its picture, and a sound by its player; neither plays for that', async () => {
  await open('Rivers');
  // With -1 as precision the difference must stay below 5, so for a drag of 90 pixels anything
  // from 86 to 94 passes.
  expect(await drag('#film', 0.1, 0.2, 90)).toBeCloseTo(90, -1);
  expect(await drag('#sound', 0.5, 0.3, 60)).toBeCloseTo(60, -1);
  expect([await isPlaying('#film'), await isPlaying('#sound')]).toEqual([false, false]);
  // Once the sound's old place is gone, the move has been saved. The file must then hold no
  // data-lxp- attributes, such as the one that marks the slide on stage.
  await expect.poll(() => readFileSync(fileOf('Rivers'), 'utf8')).not.toContain('left:10%;top:70%');
  expect(readFileSync(fileOf('Rivers'), 'utf8')).not.toContain('data-lxp-');
});

test('a film that is copied lies beside the deck that it is pasted into', async () => {
  // Goes on in the deck that the test before has left open.
  const film = (await frame.locator('#film').boundingBox())!;
  await page.mouse.click(film.x + 30, film.y + 40);
  // The corner handle shows that the film is selected; copying earlier could copy nothing.
  await frame.locator('[data-lx-handle="se"]').waitFor();
  await page.keyboard.press('Control+c');
  await open('Lakes');
  const slide = (await frame.locator('[data-lxp-on-stage]').boundingBox())!;
  // At nine tenths of its height the slide is empty, as its box ends at 25%. The click gives the
  // slide the focus without choosing the heading.
  await page.mouse.click(slide.x + slide.width / 2, slide.y + slide.height * 0.9);
  await page.keyboard.press('Control+v');
  const saved = () => readFileSync(fileOf('Lakes'), 'utf8');
  await expect.poll(saved).toMatch(/<video[^>]* src="media\/\d+-flow\.webm"/);
  // The pasted film must point to a copy in its own deck, not back to the one it came from, and
  // one paste must make one file.
  expect(saved()).not.toContain('Rivers');
  expect(readdirSync(join(program.workspace, 'Lakes/media'))).toHaveLength(1);
});

test('after Play, the next key turns the slide', async () => {
  await open('Rivers');
  await page.getByTitle('Present from this slide').click();
  const shown = page.frameLocator('iframe[src*="mode=preview"]').locator('[data-lxp-now]');
  const player = shown.locator('audio');
  const box = (await player.boundingBox())!;
  const plays = () => player.evaluate((sound: HTMLAudioElement) => !sound.paused);
  // In the first moment of a frame, the browser may not lead a press into it yet.
  const press = async () => {
    // Half the player's height in from its left edge lies the play button, whatever the size of
    // the slide.
    await page.mouse.click(box.x + box.height / 2, box.y + box.height / 2);
    await setTimeout(300);
    return plays();
  };
  // Presses again only while the sound is silent, because a second press on a playing one would
  // pause it.
  await expect.poll(async () => (await plays()) || press()).toBe(true);
  // The press has left the focus in the player, and the key must turn the slide all the same.
  await page.keyboard.press('PageDown');
  await shown.getByText('Second').waitFor();
});

/** A sound of so many samples, 4000 in a second. */
function silence(samples: number): Buffer {
  // 44 bytes of WAV header and one byte for each sample. In unsigned 8-bit sound the middle value
  // 128 is silence, so the samples need no further writing.
  const file = Buffer.alloc(44 + samples, 128);
  file.write('RIFF', 0);
  // The size leaves out the first eight bytes of the file: 44 − 8 + 80,000 gives 80,036.
  file.writeUInt32LE(36 + samples, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(4000, 24);
  // Bytes in a second: 4000 samples of one channel and one byte each, so the same number as the
  // rate.
  file.writeUInt32LE(4000, 28);
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples, 40);
  return file;
}
