/*
 * Checks the timing markup of a slide by shrinking it to a short line of words. Effects are
 * written as short lines too, which `effectOf` turns into real ones with the presets of `EFFECTS`;
 * `treeOf` runs them through `timingXml` and reads clicks, delays and builds back out. The typed
 * text and the sound are looked at in the markup itself.
 */
import { expect, test } from 'vitest';
import { EFFECTS } from './effects.ts';
import type { SlideEffect } from './slide-effects.ts';
import { timingXml } from './timing.ts';

/** "click fade-in 400 2.1": how it starts, the effect, its time, the shape and a paragraph of it. */
function effectOf(line: string): SlideEffect {
  // "2.1" is paragraph 1 of shape 2, counted from 0. Without the dot `para` stays undefined and is
  // left out of the target below.
  const [start, id, ms, target] = line.split(' ') as [SlideEffect['start'], string, string, string];
  const [spid, para] = target.split('.').map(Number);
  return {
    start,
    spec: EFFECTS[id]!,
    ms: Number(ms),
    target: { spid: spid!, ...(para !== undefined && { para }) },
    sound: 'pop',
  };
}

const TEXTS = new Map([
  [2, ['one', 'three']],
  [3, ['two']],
]);

/** Each click with what follows on it and when; effects by their presets, with the passage of their text. */
function treeOf(effects: string): string {
  const xml = timingXml(effects.split(', ').map(effectOf), TEXTS, new Map());
  const ids = [...xml.matchAll(/<p:cTn id="(\d+)"/g)].map(([, id]) => Number(id));
  // Ids have to run from 1 without a gap in the order of the markup.
  expect(ids).toEqual(ids.map((_, at) => at + 1));
  const nodes =
    /<p:cond delay="(indefinite|\d+)"\/>(<p:cond evt="onBegin")?[^!]{0,60}?<p:childTnLst><p:par>|presetID="(\d+)"[^>]*?(?: grpId="(\d)")? nodeType/g;
  return [...xml.matchAll(nodes)]
    .map(([, delay, atOnce, preset, group = '-']) => {
      // "10/1" is preset 10 in build group 1; "-" stands for an effect on a shape without text.
      if (preset) return `${preset}/${group}`;
      return delay === 'indefinite' ? (atOnce ? 'begin:' : 'click:') : `+${delay}`;
    })
    .join(' ');
}

// In the first case fade and spin begin together and the longer takes 900, so the pulse comes at
// +900. It is the second passage of text 2, hence group 1.
test.each([
  ['click fade-in 400 2, with spin 900 9, after pulse 300 2', 'click: +0 10/0 8/- +900 26/1'],
  ['with fade-in 400 2, after fade-out 100 2, click appear 500 3', 'begin: +0 10/0 +400 10/1 click: +0 1/0'],
  [
    'click fade-in 400 2.0, after fade-in 400 2.1, click fade-out 1 2.0',
    'click: +0 10/0 +400 10/0 click: +0 10/1',
  ],
])('%s', (effects, tree) => {
  expect(treeOf(effects)).toBe(tree);
});

// Text 2 has 3 + 5 letters, so 800 ms make 100 for each; its paragraph 1 has 5, which makes 160.
// Shape 9 has no text to go through.
test('a typed text takes its time for all of its letters, and a sound begins with its own effect', () => {
  const written = (line: string) => timingXml([effectOf(line)], TEXTS, new Map([['pop', 'rId7']]));
  expect(written('click typewriter 800 2')).toContain('<p:tmAbs val="100"/>');
  expect(written('click typewriter 800 2.1')).toContain('<p:tmAbs val="160"/>');
  expect(written('click typewriter 800 9')).not.toContain('iterate');
  const xml = written('click fade-in 800 2');
  const [, id] = /id="(\d+)" presetID/.exec(xml)!;
  expect(xml).toMatch(new RegExp(`<p:tn val="${id}"/>.*r:embed="rId7"`));
});
