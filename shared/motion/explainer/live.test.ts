// What an explainer in the making tells of itself: how a reading is taken, seen, compared with the last one, and played.
import { expect, test } from 'vitest';
import { type LiveDto, readLiveDto } from './live-reading.ts';
import { liveChanges, liveView } from './live-view.ts';
import { playerScript } from './player-script.ts';

/**
 * Goes through the real reader, so the tests below work on cleaned data. What is passed in
 * replaces the defaults.
 */
const reading = (more: object = {}): LiveDto => readLiveDto({ v: 1, at: 1, scenes: [], ...more })!;
const drawn = (id: string, more: object = {}) => ({ id, visual: { kind: 'diagram', svg: '<svg/>' }, ...more });
/**
 * The blank and the repeated name are there on purpose: of four parts, two names should remain.
 */
const model = { parts: [{ name: 'Fan' }, { name: ' ' }, { name: 'Shaft' }, { name: 'Fan' }] };

test('a reading of another form is none, and bad entries are left out of a good one', () => {
  // In turn: no object, a text, another version, a time that is no number, and no list of scenes.
  for (const bad of [null, 'x', { v: 2, at: 1, scenes: [] }, { v: 1, at: '1', scenes: [] }, { v: 1, at: 1 }])
    expect(readLiveDto(bad)).toBeNull();
  // Each field here is wrong in its own way. "Soon" is dropped only because nothing is being
  // written, and kit3d must be true itself, not just truthy.
  const read = reading({
    scenes: [{ id: 'a', narration: 3 }, { id: 4 }, null, 'x'],
    brief: { length: 'short', audience: ' ' },
    title: ' ',
    theme: 'constructor',
    next: 'Soon',
    kit3d: 1,
    voiced: { a: 0, b: -1, c: 2 },
    sec: { constructor: 3 },
    drawing: ['a', 1],
    folder: 'w/../x',
  });
  // Scene "a" survives with its narration emptied, since 3 is no text. Of the voiced seconds only
  // c is above zero, while "constructor" is kept as an ordinary key of sec.
  expect(read).toEqual({
    v: 1,
    at: 1,
    writing: false,
    title: null,
    theme: null,
    lang: null,
    next: null,
    kit3d: false,
    brief: { length: 'short', voice: 'auto', narrated: true, audience: null },
    scenes: [{ id: 'a', narration: '' }],
    drawing: ['a'],
    building3d: [],
    voiced: new Map([['c', 2]]),
    sec: new Map([['constructor', 3]]),
  });
  // The counterpart: while writing, the next text comes through trimmed, and a folder that doesn't
  // climb is kept.
  expect(reading({ writing: true, next: ' Soon ', folder: 'w/x' })).toMatchObject({
    next: 'Soon',
    folder: 'w/x',
  });
});

test('a tile says how far its picture is, also when that is another scene’s', () => {
  // Covers a picture that is there, one in work, one with nothing in it and one with a film, then
  // scenes that use the first two or an id that doesn't exist.
  const scenes = [
    ...[drawn('art'), drawn('late'), { id: 'empty', visual: { kind: 'diagram' } }],
    drawn('filmed', { film: { src: 'a.mp4', dur: 3 } }),
    ...['art', 'late', 'gone', 'constructor'].map((ref) => ({
      id: `uses ${ref}`,
      visual: { kind: 'use', ref },
    })),
    { id: 'words', kicker: ' Why ', beats: ['Fan', 'Fan', ' '].map((text) => ({ do: 'label', text })) },
    { id: 'solid', visual: { kind: 'diagram', model3d: model } },
    { id: 'turns', visual: { kind: 'use', ref: 'solid' } },
  ];
  // "filmed" is listed as well, to show that its film still makes it ready.
  const drawing = ['late', 'filmed'];
  const view = liveView(
    reading({ scenes, drawing, kit3d: true, building3d: ['solid'], sec: { art: 4, late: 3 } }),
  );
  expect(view.tiles.map(({ id, state }) => `${id}: ${state}`)).toEqual([
    ...['art: ready', 'late: drawing', 'empty: drawing', 'filmed: ready'],
    ...['uses art: ready', 'uses late: drawing', 'uses gone: written', 'uses constructor: written'],
    ...['words: written', 'solid: building', 'turns: building'],
  ]);
  // The total is 4 + 3, as scenes without a plan add nothing. The five diagrams are art, late,
  // empty, filmed and solid; late and empty aren't drawn, which leaves 3.
  expect(view).toMatchObject({ total: 7, drawn: 3, drawings: 5, voicedLines: 0 });
  // The ninth tile is "words": its title falls back to the trimmed kicker, and its three labels
  // shrink to one.
  expect(view.tiles[8]).toMatchObject({ n: 9, title: 'Why', parts: ['Fan'], building: [] });
  // "turns" has no model of its own; the names come from "solid", which it uses.
  expect(view.tiles[10]!.building).toEqual(['Fan', 'Shaft']);
});

test('a new reading is told apart from the last one', () => {
  // A diagram with nothing in it that is still being drawn, so "a" can be added without being
  // drawn.
  const first = reading({ scenes: [{ id: 'a', visual: { kind: 'diagram' } }, { id: 'b' }], drawing: ['a'] });
  expect(liveChanges(null, first)).toEqual({
    added: ['a', 'b'],
    drawn: [],
    voiced: [],
    removed: [],
    built: [],
  });
  const solid = { id: 'a', visual: { kind: 'diagram', model3d: model } };
  // "a" keeps its id but gains a model and a voice and leaves the drawing list, "b" is gone and
  // "c" is new: one cause for each list.
  const next = reading({ scenes: [solid, { id: 'c' }], voiced: { a: 2 }, kit3d: true });
  expect(liveChanges(first, next)).toEqual({
    added: ['c'],
    drawn: ['a'],
    voiced: ['a'],
    removed: ['b'],
    built: ['a'],
  });
  // A reading compared with itself must bring nothing, or unchanged scenes would be announced
  // again.
  expect(Object.values(liveChanges(next, next)).flat()).toEqual([]);
});

test('only what is there is played, for as long as it is planned', () => {
  // "early" and "uses" point at the same picture, one before it and one after, so only their place
  // differs.
  const scenes = [
    ...[{ id: 'early', visual: { kind: 'use', ref: 'art' } }, drawn('art'), drawn('late')],
    ...[
      { id: 'uses', visual: { kind: 'use', ref: 'art' } },
      { id: 'film', film: { src: 'a.mp4', dur: 3 } },
    ],
    { id: 'end', hold: 1 },
  ];
  const dto = reading({ scenes, drawing: ['late'], sec: { early: 2, art: 6.2, end: 4 }, voiced: { uses: 5 } });
  const { script, clipSeconds } = playerScript(dto);
  // "early" loses its visual, because the picture it uses comes later in the film; "late" loses
  // its own while it is being drawn.
  expect(script.scenes.map(({ visual }) => visual?.kind)).toEqual([
    ...[undefined, 'diagram', undefined, 'use', undefined, undefined],
  ]);
  expect(script.scenes.map(({ film }) => film)).toEqual(Array(6).fill(undefined));
  // Clip numbers run on without gaps over the scenes that have one; "late" and "film" get none and
  // use up no number.
  expect(script.scenes.map(({ _clip }) => _clip)).toEqual([0, 1, undefined, 2, undefined, 3]);
  // In the order of the clip numbers: early, art, uses, end. Rounded to hundredths, so that
  // floating point remainders don't matter.
  expect(Object.values(clipSeconds).map((seconds) => Math.round(seconds * 100) / 100)).toEqual([
    0.6, 5, 5, 2.55,
  ]);
  // With a still the film scene appears again, the image serving as source and poster while the
  // length of 3 is kept. Without narration a single clip remains, numbered from 0 again.
  const still = playerScript(dto, { stills: new Map([['film', 'blob:1']]), narrated: false });
  expect(still.script.scenes[4]!.film).toEqual({ src: 'blob:1', poster: 'blob:1', dur: 3 });
  expect(still.clipSeconds).toEqual({ 0: 5 });
});

test('models are played only where they can be', () => {
  const scenes = [{ id: 'a', visual: { kind: 'diagram', model3d: model } }];
  // Leaving out flat passes undefined, which must act like false.
  const play = (kit3d: boolean, flat?: boolean) => playerScript(reading({ scenes, kit3d }), { flat }).script;
  expect(play(true)).toMatchObject({ _kit3d: true, scenes: [{ visual: { model3d: model } }] });
  // Either reason is enough: the reading has no models, or the caller wants it flat. The scene has
  // no drawing besides its model, so no visual remains.
  for (const script of [play(false), play(true, true)]) {
    expect(script).not.toHaveProperty('_kit3d');
    expect(script.scenes[0]!.visual).toBeUndefined();
  }
});
