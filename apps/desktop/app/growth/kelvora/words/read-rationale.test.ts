/*
 * Gives readRationale whole texts and compares the record that comes back: one with many kinds of
 * heading, two where a bearing is left empty, and some without sections.
 */
import { expect, test } from 'vitest';
import { readRationale } from './read-rationale.ts';

/**
 * Weakens has words too, but supports comes earlier in BEARINGS and wins. The second Overall
 * replaces the first, because a Map keeps the last value of a key.
 */
const TEXT = `Some words before.
## What we believed
Bakers pay weekly.
**What we observed:**
Three paid.

Two didn't.
Contradicts

Weakens
Two said no; the model supports this.
SUPPORTS:
Three paid.
Limitations
 a; b;; c
Overall
First.
Overall:
Second.`;

test('a text in sections has a field for each', () => {
  expect(readRationale(TEXT)).toEqual({
    believed: 'Bakers pay weekly.',
    observed: "Three paid.\n\nTwo didn't.",
    bearingWord: 'Supports',
    bearing: 'Three paid.',
    strength: null,
    limitations: ['a', 'b', 'c'],
    reasoning: null,
    nextQuestion: null,
    overall: 'Second.',
  });
});

test.each([
  ['Supports\n\nWeakens\nNo.', 'Weakens', 'No.'],
  ['Supports\r\n\r\nReasoning\r\nNone.', null, null],
])('the bearing of %j has words of its own', (text, bearingWord, bearing) => {
  expect(readRationale(text)).toMatchObject({ bearingWord, bearing, limitations: [] });
});

test.each([null, '', 'Overall it supports this.\nReasoning is hard.'])('%j has no sections', (text) => {
  expect(readRationale(text)).toBeNull();
});
