import { expect, test } from 'vitest';
import type { Translate } from '../../../core/words/translate.ts';
import { phaseReached, STILL } from '../../scenes/loop.ts';
import { blocksSceneLoop } from '../timelines.ts';
import { flowOf } from './flow.ts';
import { draftOf, makeOf, parts, sentence } from './words.ts';

const saying =
  (text: string): Translate =>
  () =>
    text;

test.each([
  ['The sun warms the|sea|and the land', ['The sun warms ', 'the', ' sea', ' and the land']],
  ['水は海から|昇り|ます', ['水は海', 'から', '昇り', 'ます']],
  ['水|昇|る', ['', '水', '昇', 'る']],
  ['one\u00a0piece', ['', 'one\u00a0piece', ' one\u00a0piece', ' one\u00a0piece']],
  ['', ['', '', '', '']],
])('“%s” is written, typed and suggested as %j', (text, pieces) => {
  const { pre, typed, word, rest } = sentence(saying(text), 'doc');
  expect([pre, typed, word, rest]).toEqual(pieces);
});

test('missing pieces of a text are its last one; empty ones don’t count', () => {
  expect(parts(saying('a| |b||'), 'any', 4)).toEqual(['a', 'b', 'b', 'b']);
  expect(draftOf(saying('one| ||two'), 'deck')).toEqual([
    { kind: 'item', text: 'one' },
    { kind: 'item', text: 'two' },
  ]);
});

test('what isn’t known is made as a quiz', () => {
  expect(makeOf(saying('x'), 'poll')).toMatchObject({ m: 'poll', target: 'quiz', note: '' });
});

/** Of the video, which is made second. */
const flowAt = (phase: string, byLetter = true, letters = 5) => {
  const loop = blocksSceneLoop(7, byLetter ? letters : 1, 'mouse');
  const reached = (id: string) => phaseReached(loop, phase, id);
  const flow = flowOf(loop, phase, reached, phase === STILL, 'v-', letters, byLetter, 'mouse');
  const on = Object.entries(flow).filter(([, value]) => value);
  return on.map(([name, value]) => (value === true ? name : `${name} ${value}`)).join(', ');
};

test.each([
  ['land', ''],
  ['v-caret', 'caretOn'],
  ['v-press-at', 'atTyped, caretOn'],
  ['v-menu', 'atTyped, caretOn, menuOn'],
  ['v-type-1', 'atTyped, typedN 1, caretOn, menuOn'],
  ['v-type-2', 'atTyped, typedN 2, caretOn, menuOn, filtered'],
  ['v-typed', 'atTyped, typedN 5, caretOn, menuOn, filtered'],
  ['v-press-row', 'atTyped, typedN 5, caretOn, menuOn, filtered, hover, pressRow'],
  ['v-build-2', 'filtered, cardOn, build 2'],
  ['v-land', 'filtered, cardOn, landed'],
  [STILL, 'cardOn, landed'],
])('at "%s" the making is at: %s', (phase, state) => {
  expect(flowAt(phase)).toBe(state);
});

test('a word that comes whole filters the menu once it stands, one of a single letter at once', () => {
  expect(flowAt('v-type-1', false)).toBe('atTyped, typedN 5, caretOn, menuOn');
  expect(flowAt('v-typed', false)).toContain('filtered');
  expect(flowAt('v-type-1', true, 1)).toContain('filtered');
});
