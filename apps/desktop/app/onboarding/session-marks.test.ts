/*
 * Checks who may speak, and when, against the module's own state, which both tests share: the
 * first must run before "tour" has spoken, and it leaves "tip" speaking for the second to end.
 */
import { expect, test } from 'vitest';
import {
  beginToSpeak,
  endSpeaking,
  hasJustSpoken,
  isOthersTurn,
  ranThisSession,
  setPending,
} from './session-marks.ts';

test('one voice speaks at a time, and none before an earlier one that could', () => {
  setPending('whats-new', true);
  expect(beginToSpeak('tip')).toBe(false);
  expect([isOthersTurn('intro'), isOthersTurn('whats-new'), isOthersTurn('coach')]).toEqual([
    false,
    false,
    true,
  ]);

  expect(beginToSpeak('whats-new')).toBe(true);
  setPending('whats-new', false);
  expect([beginToSpeak('tour'), beginToSpeak('tip')]).toEqual([false, false]);
  // Only the one speaking can end its turn, so this changes nothing.
  endSpeaking('tip');
  expect(beginToSpeak('tip')).toBe(false);
  endSpeaking('whats-new');
  expect(beginToSpeak('tip')).toBe(true);
  // "tour" was refused, and a refusal leaves no mark.
  expect([ranThisSession('whats-new'), ranThisSession('tip'), ranThisSession('tour')]).toEqual([
    true,
    true,
    false,
  ]);
});

test('after somebody has spoken, whatever can wait does', () => {
  const now = Date.now();
  endSpeaking('tip');
  expect(beginToSpeak('tour')).toBe(true);
  endSpeaking('tour');
  // `now` was taken before the turn ended, so at most 5 seconds count as passed in the first case.
  expect([hasJustSpoken(now + 5000), hasJustSpoken(now + 120_000)]).toEqual([true, false]);
});
