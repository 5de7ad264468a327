/*
 * Checks what the scripted writer answers about one small page. The first table compares the
 * fields of a reply, the second reads longer suggestions as the editor's lines and compares their
 * kinds. The page is never changed and `writeHere` keeps nothing between calls, so the rows don't
 * depend on their order.
 */
import { expect, test } from 'vitest';
import type { DocAutocompleteReply, WriterAsk } from '#shared/page/making/writer-ask.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { writeHere } from './scripted-writer.ts';

/**
 * With no heading, the title names the topic, which is where “Spring fair” in the quiz row comes
 * from. The sentence about the harbour completes “har”, and “We meet at the old pier.” continues
 * “They meet”.
 */
const page = {
  kind: 'doc',
  title: 'Spring fair',
  heading: '',
  doc: '# Spring fair\n\nThe harbour opens at nine. We meet at the old pier.\n\nThe har',
};

test.each<[string, WriterAsk, DocAutocompleteReply]>([
  ['a word of the page', { before: 'The har' }, { mode: 'word', suggestion: 'bour opens at nine' }],
  [
    'a sentence that went on so elsewhere',
    { before: 'They meet', wordDone: true },
    { mode: 'sentence', suggestion: ' at the old pier.' },
  ],
  [
    'a new sentence',
    { before: 'It rains. ' },
    { mode: 'sentence', suggestion: 'The next step is to agree on a date.' },
  ],
  ['a doubled word', { before: 'It is is late' }, { rewrite: true, suggestion: 'It is late' }],
  [
    'the next number of a column',
    { before: 'Year | Guests\n2024 | 80\n', cell: { column: 'Year', room: 24 } },
    { suggestion: '2025' },
  ],
  ['an item', { before: 'We need:\n\n- ' }, { suggestion: 'One person who decides' }],
  [
    'the next item',
    { before: 'We need:\n\n- One person who decides' },
    { suggestion: '\n- A date that suits everybody' },
  ],
  ['an element that a heading names', { before: '## Quiz\n\n' }, { suggestion: '::: quiz “Spring fair”' }],
  [
    'an element that was asked for',
    { before: '', instruction: 'a chart of visitors' },
    { block: true, suggestion: '::: chart visitors' },
  ],
  [
    'a line said anew',
    { before: 'Late, as ever', instruction: 'shorter' },
    { rewrite: true, suggestion: 'Late,' },
  ],
  ['nothing left to say', { before: 'Code', cell: { column: '', room: 24 } }, { reason: 'empty' }],
])('the scripted writer answers: %s', (_, ask, reply) => {
  // Fields that a row leaves out, such as `mode` for the table cell, aren't compared.
  expect(writeHere(page, ask)).toMatchObject({ done: true, ...reply });
});

test.each<[string, WriterAsk, string]>([
  ['a list', { before: 'What we need:\n\n' }, 'ul ul ul'],
  ['a table', { before: 'These dates:\n\n' }, 'table'],
  ['a list under a line', { before: 'We need', instruction: 'a list of steps' }, 'text ul ul ul'],
  ['ideas', { before: '', element: { rank: true, hint: 'quiz' } }, 'special special special special special'],
])('the scripted writer writes %s', (_, ask, kinds) => {
  const { suggestion = '' } = writeHere(page, ask);
  // A suggestion that opens with a line break goes on from a line that has words already. Its
  // empty first part is read as `text`, hence the one before the three `ul`.
  const lines = parseSuggestion(suggestion, !suggestion.startsWith('\n'));
  expect(lines.map(({ kind }) => kind).join(' ')).toBe(kinds);
});
