/*
 * Pins down what a picture's card may show, together with the small text helpers beside it. The
 * first table lays a partial item and a partial context over one harmless default pair, so a row
 * states just what it changes, and null as the expected text stands for a private card. The later
 * tests feed the reason mapper, the word matcher and the day formatter directly.
 */
import { expect, test } from 'vitest';
import type { PhoneMediaItem } from '../native/photo-records.ts';
import { type CardContext, cardOf, dayOf, spansOf, whyOf } from './photo-cards.ts';

/**
 * Passes each privacy check of cardOf: faces were counted and are 0, and the text is whole. It has
 * four labels, so that the cut to three can be seen.
 */
const PICTURE: PhoneMediaItem = {
  id: 'p',
  kind: 'photo',
  text: '',
  isTextWhole: true,
  faces: 0,
  labels: ['beach', 'dog', 'sea', 'sky'],
  screenshot: false,
  takenAt: 5,
};
const CONTEXT: CardContext = {
  privateText: (text) => text.includes('IBAN'),
  englishLabels: true,
  // Echoes its arguments, so a row shows that a screenshot is named as one although its kind is
  // still 'photo'.
  name: (kind, takenAt) => ({ name: `${kind} ${takenAt}`, folder: 'Photos' }),
};
const SIGN = 'Opening hours: \n  Monday to Friday';

// ' EXIT ' is 4 characters once trimmed, under the 12 that count as words, so the labels are shown
// instead. The long text is 94 letters, an emoji of two code units and a b: 97, over the limit of
// 96. A cut at 95 would split the emoji, so it is dropped whole and the ellipsis follows the 94
// letters.
test.each<[item: Partial<PhoneMediaItem>, context: Partial<CardContext>, shown: string | null]>([
  [{}, {}, 'picture photo 5: shows beach, dog, sea'],
  [{}, { englishLabels: false }, 'picture photo 5: shows '],
  [{ text: SIGN, screenshot: true }, {}, 'picture screenshot 5: image-text Opening hours: Monday to Friday'],
  [{ text: ' EXIT ' }, {}, 'picture photo 5: shows beach, dog, sea'],
  [{ text: `${'a'.repeat(94)}😀b` }, {}, `picture photo 5: image-text ${'a'.repeat(94)}…`],
  [{ kind: 'video', countedFrames: [0, 13] }, {}, 'video video 5: shows beach, dog, sea'],
  // Nothing is shown of what may be private.
  [{ faces: null }, {}, null],
  [{ faces: 1 }, {}, null],
  [{ isTextWhole: false }, {}, null],
  [{ text: 'IBAN' }, {}, null],
  [{ kind: 'video', countedFrames: [] }, {}, null],
  [{ kind: 'video' }, {}, null],
])('%j', (item, context, shown) => {
  const card = cardOf({ ...PICTURE, ...item }, { ...CONTEXT, ...context });
  // The keys are compared, not just the flag, so a private card that also carried a name, a reason
  // or a text would fail. Having shown in the same array catches a row that expected words but got
  // a private card.
  if (card.private) expect([shown, Object.keys(card)]).toEqual([null, ['id', 'kind', 'private']]);
  else expect(`${card.kind} ${card.name}: ${card.why} ${card.seen}`).toBe(shown);
});

test('reasons are told in the words of the box, each once', () => {
  expect(whyOf(['said', 'seen', 'text', 'place', 'heard', 'date'])).toEqual([
    'said',
    'shows',
    'image-text',
    'name',
    'heard',
  ]);
});

// "syntax" is no match because a letter stands before its "tax". Words of one letter in the ask
// are dropped. For 'taxes tax taxe' all three spans start at 0, and the stable sort keeps the
// ask's order, so the first one wins. Hangul comes apart when folded, which changes the length and
// gives no spans. Twenty matches stop at 8.
test.each([
  ['Taxes 2024 and syntax', 'tax 2024', ['Tax', '2024']],
  ['Café, cafés', 'x CAFÉ é', ['Café', 'café']],
  ['taxes', 'taxes tax taxe', ['taxes']],
  ['한국 tax', 'tax', []],
  ['ab '.repeat(20), 'ab', Array(8).fill('ab')],
])('in %j, "%s" finds %j', (snippet, ask, found) => {
  expect(spansOf(snippet, ask).map(([start, end]) => snippet.slice(start, end))).toEqual(found);
});

test('a day has its year unless that is this one', () => {
  const year = new Date().getFullYear();
  const days = [new Date(year, 4, 3), new Date(year - 1, 4, 3)].map((date) => dayOf(date.getTime(), 'en'));
  // The time 5 gets past the check for a missing time, so its empty result comes from the
  // malformed locale, whose error is caught.
  expect([...days, dayOf(null, 'en'), dayOf(5, 'no such')]).toEqual(['May 3', `May 3, ${year - 1}`, '', '']);
});
