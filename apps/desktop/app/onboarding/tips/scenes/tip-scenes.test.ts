/*
 * Pins the timing of the scene loops and the typing that runs on them. Each loop is built and
 * compared with a few named beats and its whole length, then `typedSlice` is asked what one word
 * looks like at single phases. Changing a duration in a loop therefore means changing its row
 * here.
 */
import { expect, test } from 'vitest';
import {
  aiEditScene,
  chatScene,
  explainerScene,
  imagesScene,
  inviteScene,
  spotEditScene,
  TIP_TYPE_STEPS,
  togetherScene,
  videoEditScene,
} from './loops.ts';
import { typedSlice } from './tip-clock.ts';

test.each([
  ['invite', inviteScene(), 'press-share 1550, type-5 3360, pin 3600', 4250],
  ['together', togetherScene(), 'type-1 250, lift-words 1590, select 1770, rest 3390', 3690],
  ['images', imagesScene(), 'prompt 950, type-8 1710, working 1990', 4190],
  ['chat', chatScene(), 'press-chip 1000, built 3300', 4300],
  ['explainer', explainerScene(), 'chip 950, done 3540', 4140],
  ['spot-edit', spotEditScene(), 'marked 1500, type-8 2225, changed 3350', 4050],
  ['ai-edit', aiEditScene(), 'popup 750, type-6 1150, boxed 3600, popup-2 3950', 4350],
  ['video-edit', videoEditScene(), 'select-word 1420, type-6 1975, voiced 3800', 4400],
])('the scene “%s” keeps its time', (_id, { phases, duration }, beats, lasts) => {
  // Gives each phase the form used in the table, such as `pin 3600`. Only the beats listed there
  // are checked; a loop may have more.
  const times = phases.map(({ id, at }) => `${id} ${at}`);
  expect(times).toEqual(expect.arrayContaining(beats.split(', ')));
  expect(duration).toBe(lasts);
  const order = phases.map(({ at }) => at);
  expect(order).toEqual(order.toSorted((a, b) => a - b));
});

/**
 * The astronaut is several code points but one grapheme, so cutting by code units would break it.
 * The word has six graphemes.
 */
const WORD = '👩‍🚀 here';

test.each([
  ['idle', 'en', 5, ''],
  ['type-1', 'en', 5, '👩‍🚀'],
  ['type-5', 'en', 5, WORD],
  ['type-2', 'ja', 5, WORD],
  ['pin', 'ja', 5, WORD],
  ['still', 'en', TIP_TYPE_STEPS, WORD],
  ['elsewhere', 'en', 5, ''],
])('at "%s" in %s, of %i steps, “%s” is typed', (phase, locale, steps, shown) => {
  expect(typedSlice(WORD, phase, inviteScene(), locale, steps)).toBe(shown);
});
