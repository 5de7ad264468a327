/*
 * Checks the parts of the box that need no browser: the lines it says, the words it marks or
 * offers, the content of a result, the drawing tier and the haptic beats. Most cases are tables
 * that change one thing about a plain input. Where a function depends on pictures or time, the
 * test hands it a fake that it can steer and read back.
 */
import { expect, test } from 'vitest';
import type {
  BoxReading,
  FirstBoxHit,
  FirstBoxReason,
  UnderstoodCard,
} from '#shared/teammate/records/understood.ts';
import { buildHero } from './build-hero.ts';
import { inked, wordOf } from './excerpt.ts';
import { hapticPlayer } from './haptics.ts';
import { type Device, tierOf } from './hints.ts';
import { accessLine, matchLine, readingLine, resultLine } from './lines.ts';

const card = (kind: UnderstoodCard['kind'], seen = 'The tenant may keep one cat'): UnderstoodCard => ({
  id: 'x',
  kind,
  folder: 'Flat',
  name: 'Lease.pdf',
  why: 'content',
  seen,
});
/**
 * Without a moment the key atS is absent rather than undefined, since spreading null adds nothing.
 * An empty why splits into one empty string, which matches no reason.
 */
const hit = (kind: UnderstoodCard['kind'], why: string, atS?: number): FirstBoxHit => ({
  ref: 'x',
  card: card(kind),
  why: why.split(' ') as FirstBoxReason[],
  snippet: 'keep one cat',
  spans: [[9, 12]],
  ...(atS === undefined ? null : { atS }),
});

// A matching name wins over content and even over a known moment, and an empty reason falls back
// to "inside". Only the heard case carries a time: 75 seconds read as 1:15.
test.each<[kind: UnderstoodCard['kind'], why: string, atS: number | undefined, key: string]>([
  ['video', 'heard', 75, 'at'],
  ['video', 'name', 75, 'name'],
  ['video', 'shows', undefined, 'shows'],
  ['doc', 'content', undefined, 'inside'],
  ['doc', 'content name', undefined, 'name'],
  ['doc', '', undefined, 'inside'],
  ['picture', 'image-text shows', undefined, 'inside'],
])('a %s found by "%s" at %s: %s', (kind, why, atS, key) => {
  const line = resultLine(hit(kind, why, atS));
  expect(line.key).toBe(`tmo.box.found.${key}`);
  if (key === 'at') expect(line.parameters).toEqual({ time: '1:15' });
});

test('how far the computer has read', () => {
  const some = { read: 3, total: 9 };
  // The base for the calls below, most of which change one field of it.
  const reading: BoxReading = { named: 27, doc: some, picture: some, video: some, phase: 'picture' };
  const place = { state: 'denied', place: 'desktop', name: 'Desktop' };
  // Each line is flattened to its short key and its n, so match.many with n 2 reads "match.many
  // 2". A line without n loses the trailing blank, and null stays null.
  const lines = [
    readingLine(null),
    readingLine({ ...reading, named: 0 }),
    readingLine(reading),
    readingLine({ ...reading, paused: 'battery' }),
    readingLine(reading, true),
    readingLine({ ...reading, phase: null }),
    accessLine({ ...reading, access: { asking: place, denied: [] } }),
    accessLine({ ...reading, access: { asking: null, denied: [place] } }),
    accessLine({ ...reading, named: 0, access: { asking: null, denied: [place] } }),
    matchLine(null, true),
    matchLine({ shown: 0, more: true }, true),
    matchLine({ shown: 0, more: false }, false),
    matchLine({ shown: 1, more: true }, false),
    matchLine({ shown: 1, more: false }, false),
    matchLine({ shown: 2, more: false }, false),
  ].map((line) => line && [line.key.replace('tmo.box.', ''), line.parameters?.n ?? ''].join(' ').trim());
  // One row for each function, in the order of the calls. A denied place is only told while
  // nothing has been named: with 27 named files the answer is null.
  expect(lines).toEqual([
    ...['emptyLine', 'emptyLine', 'phase.picture 9', 'paused.battery', 'doneLine 9', 'doneLine 27'],
    ...['osAsking', null, 'osDenied'],
    ...[null, 'match.noneYet', 'match.none', 'match.more 1', 'match.one', 'match.many 2'],
  ]);
});

// Unsorted spans are put in order, and touching or overlapping ones become one: 0–3, 3–5 and 4–7
// give 0–7. In the last case 99 is cut to the length, 13, while -4–0 and 6–5 are empty or backward
// and drop out.
test.each<[spans: [number, number][], runs: string]>([
  [[], 'one two three'],
  [[[4, 7]], 'one [two] three'],
  [
    [
      [4, 7],
      [0, 3],
    ],
    '[one] [two] three',
  ],
  [
    [
      [0, 3],
      [3, 5],
      [4, 7],
    ],
    '[one two] three',
  ],
  [
    [
      [8, 99],
      [-4, 0],
      [6, 5],
    ],
    'one two [three]',
  ],
])('ink at %j: %s', (spans, runs) => {
  // Joined without a separator, so a lost or doubled letter would fail the case too.
  const text = inked('one two three', spans).map((run) => (run.inked ? `[${run.text}]` : run.text));
  expect(text.join('')).toBe(runs);
});

// The longest of the first three fitting words wins. In the second text "lease" stands in the file
// name and "pdf" is too short, so Hausordnung, with 11 letters, beats Müllabfuhr with 10.
test.each([
  ['The tenant may keep one cat', 'tenant'],
  ['lease, pdf, Hausordnung und Müllabfuhr', 'hausordnung'],
  ['a b c', null],
])('somebody could try a word of "%s": %s', (seen, word) => {
  expect(wordOf(card('doc', seen))).toBe(word);
});

test('a film is shown up to its moment, and a private file not at all', async () => {
  const asked: unknown[] = [];
  const pictures = new Map<number | undefined, string>();
  // The deck can be empty because the card comes with the hit. With neither frameTimes nor picture
  // given, buildHero reckons the seconds itself and asks thumbnail for everything.
  const build = (top: FirstBoxHit) =>
    buildHero('x', top, {
      deck: { cards: [], overflow: 0, next: 0 },
      thumb: () => null,
      mine: {
        async thumbnail(_, { atS } = {}) {
          asked.push(atS);
          const picture = pictures.get(atS);
          if (!picture) throw new Error('no picture');
          return picture;
        },
      },
    });
  // Four seconds before 13 up to 13 itself, which makes five frames.
  for (const atS of [9, 10, 11, 12, 13]) pictures.set(atS, `at ${atS}`);
  const film = await build(hit('video', 'shows', 13));
  expect([film.kind, film.frames.map(({ at }) => at).join(' ')]).toEqual(['video', '0:09 0:10 0:11 0:12 0:13']);
  asked.length = 0;
  expect((await build(hit('video', 'shows', 2))).kind).toBe('text');
  // The start is held at 0, so moment 2 asks for three frames. All fail, and the last request,
  // without a moment, is for the file's plain picture; when that fails too, only text is left.
  expect(asked).toEqual([0, 1, 2, undefined]);
  // One frame makes no film, so it is used as a still picture and the frames stay empty.
  pictures.set(1, 'the only one');
  const still = await build(hit('video', 'shows', 2));
  expect([still.kind, still.picture, still.frames]).toEqual(['picture', 'the only one', []]);
  // A private card is refused before anything of the file is read.
  const secret = { ...hit('doc', 'content'), card: { id: 'x', kind: 'doc', private: true } } as const;
  await expect(build({ ...secret, why: ['content'] })).rejects.toMatchObject({ code: 'NO_CARD' });
});

test.each<[what: string, device: Partial<Device>, tier: string]>([
  ['a good computer', {}, 'full'],
  ['one without 3D', { has3d: false }, 'flat'],
  ['one without a graphics card', { software: true }, 'low'],
  ['one without WebGL', { webgl: false }, 'flat'],
  ['an old one', { processors: 4 }, 'low'],
  ['one with little memory', { memoryGb: 4 }, 'low'],
  ['whatever was asked for', { has3d: false, forced: 'full' }, 'full'],
])('%s draws the box %s', (_, device, tier) => {
  // Good enough for the full tier; each case overrides one or two fields. A forced tier outranks
  // even missing 3D.
  const good: Device = { processors: 8, memoryGb: 8, webgl: true, software: false, has3d: true, forced: null };
  expect(tierOf({ ...good, ...device })).toBe(tier);
});

test('ticks that come too fast are felt once', () => {
  let now = 0;
  const felt: string[] = [];
  const play = hapticPlayer(
    { native: (beat) => felt.push(beat), vibrate: () => felt.push('never') },
    () => now,
  );
  // The gap counts from the last beat that was felt, at 0: 39 is still too soon, though 41 passes
  // only 2 ms after a refused one. The stronger beat at 42 is let through right after it.
  const answers = [0, 20, 39, 41, 42].map((time) => {
    now = time;
    return play(time === 42 ? 18 : 2);
  });
  expect(answers).toEqual(['native', 'spaced', 'spaced', 'native', 'native']);
  expect(felt).toEqual(['selection', 'selection', 'medium']);
  expect(hapticPlayer({})(14)).toBe('none');
});
