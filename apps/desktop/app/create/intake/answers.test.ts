/*
 * Checks how picks and typed words become text, summary rows and a count of changes, with one
 * single-choice and one multiple-choice question for nearly everything. Labels are the ids in
 * capitals, so a result shows whether an id was translated.
 */
import { expect, test } from 'vitest';
import { answerText, changedFromDefaults, languageName, OTHER_ID, summaryRows } from './answers.ts';

const option = (id: string) => ({ id, label: id.toUpperCase() });
const TONE = { id: 'tone', label: ' Which tone? ', short: 'Tone', options: ['warm', 'dry'].map(option) };
const PARTS = { id: 'parts', label: 'Parts?', multiSelect: true, options: ['a', 'b', 'c'].map(option) };

// In the last case "gone" has no option and is left out. Labels come first in the order of the
// picks, then the trimmed words behind "something else", then the free ones.
test.each([
  ['a pick', TONE, { answers: { tone: 'dry' } }, 'DRY'],
  ['blanks behind "something else"', TONE, { answers: { tone: OTHER_ID }, otherAnswers: { tone: '  ' } }, null],
  [
    'words that were typed for a pick taken back',
    TONE,
    { answers: { tone: 'warm' }, otherAnswers: { tone: 'old' } },
    'WARM',
  ],
  [
    'several picks, own words and more',
    PARTS,
    {
      multiAnswers: { parts: ['b', OTHER_ID, 'gone', 'a'] },
      otherAnswers: { parts: ' x ' },
      freeAnswers: { parts: 'y' },
    },
    'B, A, x, y',
  ],
])('%s', (_, question, given, text) => {
  expect(answerText(question, given)).toBe(text);
});

test('the summary says what was answered, and what is left', () => {
  const rows = summaryRows({
    questions: [TONE, PARTS, { ...TONE, id: 'asked' }],
    askedIds: ['asked'],
    answers: { answers: { asked: 'warm' }, multiAnswers: { parts: ['a'] } },
    keep: ['tone'],
    language: 'Welsh',
    extras: ['Map', 'Form'],
    extrasOffered: 5,
  });
  // The question "asked" has an answer but gets no row. "tone" has none and stays because of keep.
  // What was left: 3 - 1 = 2 parts and 5 - 2 = 3 extras.
  expect(rows.map(({ id, value, more }) => [id, value, more])).toEqual([
    ['tone', '—', 2],
    ['parts', 'A', 2],
    ['__language__', 'Welsh', 0],
    ['__extras__', 'Map · Form', 3],
  ]);
  expect(rows[0]).toMatchObject({ label: 'Tone', question: 'Which tone?', values: ['—'] });
});

test.each([
  ['the same in another order', { multiAnswers: { parts: ['b', 'a'] } }, 0],
  ['one more', { multiAnswers: { parts: ['a', 'b', 'c'] } }, 1],
  ['another', { multiAnswers: { parts: ['a', 'c'] } }, 1],
  [
    'something of their own',
    { multiAnswers: { parts: ['a', 'b', OTHER_ID] }, otherAnswers: { parts: 'x' } },
    1,
  ],
])('%s counts %s times as a change', (_, answers, questions) => {
  // Nothing is proposed for "tone", so "dry" never counts. Of the extras, "map" went from true to
  // missing, which is a change; "form" is false either way, and "more" was not proposed.
  const defaults = { multiAnswers: { parts: ['a', 'b'] }, extras: { map: true, form: false } };
  const now = { ...answers, answers: { tone: 'dry' }, extras: { more: true } };
  expect(changedFromDefaults({ questions: [TONE, PARTS], defaults, now })).toEqual({ questions, extras: 1 });
});

// Names begin with a capital even where the language writes them small. Capitals or an underscore
// in the code give null, and so does a locale that Intl rejects with an error.
test.each([
  ['pt-BR', 'fr', 'Portugais brésilien'],
  [' de ', 'en', 'German'],
  ['EN', 'en', null],
  ['en_US', 'en', null],
  ['fr', 'no such language', null],
])('%j is called in %s: %s', (code, locale, name) => {
  expect(languageName(code, locale)).toBe(name);
});
