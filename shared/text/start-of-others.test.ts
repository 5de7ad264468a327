/*
 * Checks which of our versions others are held to have started from, by handing over a text that
 * they made of one. The versions differ in a few words, so that what counts is how the changes are
 * weighed.
 */
import { expect, test } from 'vitest';
import { nearestText } from './start-of-others.ts';

const before =
  'On Monday we meet. Please bring all of your old papers. I am looking forward to seeing you there.';
const after = 'On Monday we meet. Please bring them. I am looking forward to seeing you there.';
const changed = (text: string) => text.replace('Monday', 'Tuesday').replace('there', 'at ten');
test.each([
  ['that has never arrived there, though it is shorter', before],
  ['that has arrived there', after],
])('somebody has changed a text on both sides of our own change, %s', (_name, theirs) => {
  expect(nearestText([before, after], changed(theirs))).toBe(theirs);
});

test.each([
  ['behind the same word', 'Who comes?', 'Who comes? Anna', 'Who comes? Ada'],
  ['in front of the same word', 'We meet.', 'Yes. We meet.', 'Well. We meet.'],
])('others have written %s as we have, without ours', (_name, before, ours, theirs) => {
  const [sure, sent, now] = [before, ours, theirs].map((text) => `<p>${text}</p>`) as [string, string, string];
  // From the sure text, " Ada" is an addition of 4 characters. From ours, "Anna" gives way to
  // "Ada", and both words count: 4 + 3.
  expect(nearestText([sure, sent], now)).toBe(sure);
});

test.each(['We meet Ann.', 'We meet Anna', 'We meet An'])(
  'others have gone on in our only new word: %s',
  (theirs) => {
    // "Ann" that became "Anna" costs 1, as one only adds to the other. From "We meet", all of "
    // Anna" would be new: 5.
    expect(nearestText(['We meet', 'We meet Ann'], theirs)).toBe('We meet Ann');
  },
);
