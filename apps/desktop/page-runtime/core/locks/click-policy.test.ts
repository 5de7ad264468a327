/*
 * Tables of facts about a click with the outcome they must give. Facts left out count as false,
 * and rows that set several facts pin down which rule comes first.
 */
import { expect, test } from 'vitest';
import { type BoxClick, clickOnBox, clickWhileWriting, type WritingClick } from './click-policy.ts';

// An interactive target wins over an empty text box, and an empty text box over a box that is
// already selected.
test.each<[BoxClick, string]>([
  [{ onTextInsideBox: true }, 'pass'],
  [{ onTextInsideBox: true, unit: 'element' }, 'select-box'],
  [{ interactive: true, unit: 'element', emptyTextBox: true }, 'pass'],
  [{ unit: 'element', emptyTextBox: true, alreadySelected: true }, 'caret-empty-box'],
  [{ unit: 'block', emptyTextBox: true }, 'select-box'],
  [{ unit: 'element', onWordsOfAnotherText: true }, 'caret-at-words'],
  [{ alreadySelected: true }, 'nothing'],
])('a click on a box: %j gives %s', (click, outcome) => {
  expect(clickOnBox(click)).toBe(outcome);
});

// "margin" is none of the known places, so it falls through to "continue".
test.each<[WritingClick, string]>([
  [{ place: 'slide' }, 'pass'],
  [{ place: 'slide', insideBox: true, onOtherTextInBox: true }, 'keep-caret'],
  [{ place: 'block', insideBox: true, onOtherTextInBox: true }, 'pass'],
  [{ place: 'block', insideBox: true, onOwnWords: true }, 'native'],
  [{ place: 'flow', insideBox: true }, 'keep-caret'],
  [{ place: 'flow', inReachOutside: true }, 'continue'],
  [{ place: 'flow' }, 'pass'],
  [{ place: 'margin' }, 'continue'],
])('a click while writing: %j gives %s', (click, outcome) => {
  expect(clickWhileWriting(click)).toBe(outcome);
});
