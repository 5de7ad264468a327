import { expect, test } from 'vitest';
import { elementKindFromWord } from '#shared/page/making/element-kinds.ts';
import { MemoryKeyValueStore } from '../../local-api/reading/memory-kv.ts';
import { cleanBoxes } from './boxes-reply.ts';
import {
  cleanSuggestion,
  closeCutMarks,
  dropRepeatOfNext,
  finish,
  joinByDocument,
  needsSpaceAfterPunctuation,
  repeatsABox,
  rewriteOf,
  switchedToEnglish,
} from './clean-suggestion.ts';
import { cleanElementDescription, cleanElementIdeas } from './element-replies.ts';
import { KeyValueHabits, parseCounts } from './habits.ts';
import { readSuggestion, readSuggestionJson, wholeOfCut } from './read-suggestion.ts';

test.each([
  ['plain words', { form: 'text', text: 'plain words', done: false }],
  ['<suggestion form="te', { text: '', done: false }],
  ['<suggestion form="song">a', { form: 'text', text: 'a', done: false }],
  ['<suggestion form="none">a</suggestion>', { form: 'none', text: '', done: true }],
  ['<suggestion form="blocks">one\ntwo <suggestion form="text">', { form: 'blocks', text: 'one', done: true }],
])('reads %j', (raw, read) => {
  expect(readSuggestion(raw)).toEqual(read);
});

test.each([
  [
    String.raw`{"form":"text","text":"a\n\\(\frac{1}{2}\\) \u00e9\"b"}`,
    { form: 'text', text: 'a\n\\(\\frac{1}{2}\\) é"b', done: true },
  ],
  [String.raw`{"form":"text","text":"a\u00`, { form: 'text', text: 'a', done: false }],
  ['{"form":"blo', { text: '', done: false }],
])('reads JSON %j', (raw, read) => {
  expect(readSuggestionJson(raw)).toEqual(read);
});

test.each([
  ['blocks', 'one', 'none', ''],
  ['blocks', 'one\ntwo', 'blocks', 'one'],
  ['text', 'One ends. Two is cu', 'text', 'One ends.'],
  ['text', 'no end but wor', 'text', 'no end but'],
  ['special', '::: chart a', 'none', ''],
] as const)('a cut %s answer %j', (form, text, read, kept) => {
  expect(wholeOfCut({ form, text, done: false })).toEqual({ form: read, text: kept, done: true });
});

test.each([
  ['- the new line', '- old ', 'line', 'the new line'],
  ['- old line', '- old ', 'line\nnext', ''],
  ['a\nb', 'x', '', ''],
])('a line said anew: %j', (rewrite, before, after, line) => {
  expect(rewriteOf(rewrite, before, after)).toBe(line);
});

test('nothing is said twice', () => {
  expect(dropRepeatOfNext('New line\nThe next line, it is', '## The next line it is long')).toBe('New line');
  expect(finish('and the last boat leaves', ' boat leaves at nine')).toBe('and the last');
  expect(repeatsABox('Open all year', 'box "Open all year…" "x"')).toBe(true);
  expect(repeatsABox('Open', 'box "Open all year"')).toBe(false);
});

test.each([
  ['See p.', 'The', true],
  ['3.', '14', false],
  ['l’', 'eau', false],
  ['He said "', 'Yes', false],
  ['好。', '他', false],
])('between %j and %j', (before, suggestion, isNeeded) => {
  expect(needsSpaceAfterPunctuation(before, suggestion)).toBe(isNeeded);
});

test('words, marks and formulas are whole', () => {
  expect(joinByDocument(' bour is', 'the har', 'our harbour')).toBe('bour is');
  expect(joinByDocument(' is', 'the har', 'our harbour')).toBe(' is');
  expect(closeCutMarks('see [the site](http://a and **bold')).toBe('see the site');
  expect(closeCutMarks('a **bold')).toBe('a bold');
  expect(closeCutMarks('so \\(x + 1')).toBe('so');
  expect(switchedToEnglish('Größe über Öl und Straße', 'and this is the end')).toBe(true);
  expect(
    switchedToEnglish('Zoë’s café and Chloé’s crêpes are in the old town, so', 'you can walk there with us'),
  ).toBe(false);
  expect(
    switchedToEnglish('Das Frühstück was für alle in der Küche ist, fängt an', 'when the guests are there'),
  ).toBe(true);
  expect(switchedToEnglish('Größe über Öl und Straße', 'It will be a great day for all of us.')).toBe(true);
  expect(cleanSuggestion('The boats leave.\nMore', { before: 'At nine.', after: '', mode: 'sentence' })).toBe(
    ' The boats leave.',
  );
  expect(cleanSuggestion("I'm sorry, but", { before: '', after: '', mode: 'sentence' })).toBe('');
});

test.each([
  ['Die Gäste kämen gern früher. Wir öffnen die Türen', 'in drei Wochen.'],
  ['Bis Freitag müssen wir noch klären,', 'was die Tische kosten.'],
  ['La fête aura lieu près du théâtre, où', 'on pourra inviter nos voisins.'],
  ['Für die Größeren läuft am späten Abend', 'der Film "Gone with the Wind".'],
  ['Después de la reunión habrá café y música, y', 'has de traer una silla.'],
])('%s … goes on in its own language', (before, suggestion) => {
  expect(cleanSuggestion(suggestion, { before: `${before} `, after: '', mode: 'sentence' })).toBe(suggestion);
});

test.each([
  "I'm sorry for the late reply.",
  'I can’t wait to see you on Friday.',
  "I'm sorry, but I can't come on Monday.",
  'Sorry, we are closed on Monday.',
  'The user clicks Save.',
  'Here are the steps:',
  'Of course, prices may change.',
  'As an assistant, you answer the phone.',
])('a document may say: %s', (text) => {
  expect(cleanSuggestion(text, { before: '', after: '', mode: 'block' })).toBe(text);
});

test.each([
  "I'm sorry, but I can't help with that.",
  'I cannot assist with this request.',
  'As an AI language model, I don’t know.',
  'Here is a possible continuation:\nBoats leave at nine.',
  'Sure! Here’s the text:\nBoats leave at nine.',
  'The user wants me to go on.',
  '⟨CURSOR⟩',
])('no suggestion is: %s', (text) => {
  expect(cleanSuggestion(text, { before: '', after: '', mode: 'block' })).toBe('');
});

test('one box that talks about the task takes no other along', () => {
  const box = (text: string) => `=== BOX like="a" ===\n${text}`;
  const reply = ['Here are the next lines:', box('Boats'), box('The suggestion is to add more.')].join('\n');
  expect(cleanBoxes(reply, ['a'], { complete: true })).toBe('=== BOX like=a ===\nBoats');
});

test('elements are described on one line, and ideas differ', () => {
  expect(cleanElementDescription('::: chart sales by month {dataset="A"}\nmore', 'chart', 'sales ')).toBe(
    'by month',
  );
  expect(cleanElementDescription('Nothing to add.', 'chart', '')).toBe('');
  const ideas =
    '::: chart {source="a"} sales ::: chart other\n::: unicorn x\n::: quiz five questions\n::: table {dataset="None"} prices\n::: chart again';
  expect(cleanElementIdeas(ideas, [], elementKindFromWord, ['quiz'])).toBe(
    '::: chart sales {source="a"}\n::: chart other\n::: table prices',
  );
  const boxes = Array.from({ length: 6 }, (_, n) => `=== BOX like="${n ? 'a' : 'b'}" ===\n: text ${n}`).join(
    '\n',
  );
  expect(
    cleanBoxes(`\`\`\`\n${boxes}`, ['a'], { complete: false }).match(/=== BOX like=a ===\ntext \d/g),
  ).toHaveLength(4);
});

test('what a person takes and leaves is counted, also at once', async () => {
  const warnings: string[] = [];
  const store = new MemoryKeyValueStore();
  const habits = new KeyValueHabits(store, { warn: (line) => warnings.push(line) });
  await Promise.all([
    habits.record('ann', 'p', 'chart', 'dismissed', 's1'),
    habits.record('ann', 'p', 'chart', 'dismissed', 's2'),
    habits.record('ann', 'p', 'chart', 'passed', 's1'),
    habits.record('ann', 'p', 'chart', 'accepted', 's1'),
  ]);
  expect((await habits.counts('ann')).get('chart')).toEqual({ accepted: 1, passed: 1, dismissed: 2 });
  expect(await habits.pageDeclines('ann', 'p')).toEqual([
    { kind: 'chart', section: 's1', how: 'typed-past' },
    { kind: 'chart', section: 's2', how: 'dismissed' },
  ]);
  const failing = Object.assign(new MemoryKeyValueStore(), {
    set: async () => {
      throw new Error('full');
    },
  });
  const unlucky = new KeyValueHabits(failing, { warn: (line) => warnings.push(line) });
  await expect(unlucky.record('ann', 'p', 'chart', 'passed', '')).rejects.toThrow('full');
  expect((await unlucky.counts('ann')).size).toBe(0);
  expect(warnings).toEqual(['[doc-ac] habits write failed']);
  expect(parseCounts({ 'chart:passed': '-2', 'Chart:passed': 1, 'x:y': 2 })).toEqual(
    new Map([['chart', { accepted: 0, passed: 0, dismissed: 0 }]]),
  );
});
