/*
 * Checks how typed text becomes entries of the insert menu, step by step. A query is found in the
 * text before the caret, read as a kind with a description, and turned into element rows or
 * document blocks; ideas parsed from a reply then reorder the element rows. Lists are mostly
 * compared as arrays of keys, labels or ids, so the order of entries counts as much as their
 * presence. Tests that depend on a language set their strings before they look anything up.
 */
import { expect, test } from 'vitest';
import { setToolStrings } from '../../core/tool-kit/tool-strings.ts';
import { createRows, rowKey, rowsCalled, rowsNamed, typedDescription } from './create-rows.ts';
import { docBlocksFor } from './doc-blocks.ts';
import { parseIdeas, rankCreates } from './ideas.ts';
import { readQuery } from './read-query.ts';
import { triggerIn } from './trigger.ts';

/** The text before the caret, what stands before it in its line, and the query that is found. */
test.each([
  ['/', '', ''],
  ['@', '', ''],
  ['see @', '', ''],
  ['see\u00A0@plan', '', 'plan'],
  ['one\n /ta', '', 'ta'],
  ['\u200B/', '', ''],
  ['quiz /t', '', 't'],
  ['quiz /', '', null],
  ['quiz /5', '', null],
  ['and/or', '', null],
  ['/or', 'and', null],
  ['/or', 'and ', 'or'],
  ['/', 'and ', null],
  ['/ ', '', null],
  ['//', '', null],
  ['/chart of a/b', '', null],
  ['/chart for @', '', ''],
  ['/two\nlines', '', null],
  [`/${'x'.repeat(300)}`, '', 'x'.repeat(300)],
  [`/${'x'.repeat(301)}`, '', null],
  ['ada@example.org', '', null],
])('in %j behind %j the query is %j', (text, before, query) => {
  // An empty query and no query differ: "/" alone gives '', which ?? lets through, while "and/or"
  // gives null.
  expect(triggerIn(text, before)?.query ?? null).toBe(query);
});

// The description keeps the typed word unless it is the kind's own name: "quiz on tides" leaves
// "on tides", but "survey for guests" stays whole because "survey" only stands for form. "t" can
// reach table since type words such as "timeline" are skipped for partial matches.
test.each([
  ['', null, ''],
  ['harbour at dawn', null, 'harbour at dawn'],
  ['Qui', 'quiz', ''],
  ['quiz on tides', 'quiz', 'on tides'],
  ['Quiz\u00A0on tides', 'quiz', 'on tides'],
  ['survey for guests', 'form', 'survey for guests'],
  ['survey', 'form', ''],
  ['pie chart of sales', 'chart', 'pie chart of sales'],
  ['photo of the quay', 'image', 'photo of the quay', 'search'],
  ['t', 'table', ''],
])('%j names %s and says %j', (query, kind, description, source?: string) => {
  const read = readQuery(query);
  // Rows without a fourth value leave source undefined, so they also assert that no source was
  // read.
  expect([read.kind, read.description, read.source]).toEqual([kind, description, source]);
});

// Keys are kind and source around a bar, with nothing after it when the row has no source. A bare
// "diagram" puts the blank one first; a description reverses the two.
test.each([
  ['photo', ['image|search']],
  ['illustration of a gull', ['image|generate']],
  ['image of a gull', ['image|generate', 'image|search']],
  ['diagram', ['diagram|blank', 'diagram|']],
  ['diagram of a lock', ['diagram|', 'diagram|blank']],
  ['explainer on tides', ['video|explainer']],
  ['floor plan of a kiosk', ['figure|']],
  ['flashc', ['block|']],
])('%j offers %j, each once', (query, keys) => {
  expect(createRows(query).map(rowKey)).toEqual(keys);
});

test.each([
  ['narration of the plan', ['narration']],
  ['photos', ['findPhoto']],
  ['exact figure', ['genFigure']],
  ['interactive block', ['block']],
  ['games for the party', ['game']],
  ['Formular', ['form']],
  ['表格', ['table']],
  ['in', []],
  ['harbour at dawn', []],
  ['des idées', []],
  ['dessinée', ['drawImage']],
  ['con leche', []],
])('%j is the name of %j', (query, labels) => {
  // "表格" ends its label and "dessinée" is a second word, yet both are found. "con leche" shares
  // only "con" with the chart label and must find nothing.
  setToolStrings({
    'toolDialogs.insertMenu.form': 'Formular',
    'toolDialogs.insertMenu.table': '生成表格',
    'toolDialogs.insertMenu.drawImage': 'Image dessinée',
    'toolDialogs.insertMenu.chart': 'Gráfico con datos',
  });
  expect(rowsCalled(query).map(({ label }) => label)).toEqual(labels);
});

test('a name that is typed to its end comes first, in every script', () => {
  // The labels overlap on purpose: "Vídeo" begins "Vídeo explicativo", and "Diagram" is given to
  // chart although it is also the word for another kind.
  const strings = {
    findVideo: 'Vídeo',
    explainer: 'Vídeo explicativo',
    form: 'फ़ॉर्म',
    quiz: '퀴즈',
    chart: 'Diagram',
  };
  setToolStrings({
    ...Object.fromEntries(
      Object.entries(strings).map(([name, text]) => [`toolDialogs.insertMenu.${name}`, text]),
    ),
    'menus.line': 'Línea',
    'menus.signatureLine': 'Línea de firma',
    'menus.table': '表',
  });
  const first = (query: string) => rowsNamed(query)[0]?.label;
  expect(['Vídeo explicativo', 'फ़ॉर्म', '퀴즈 만들기', 'Diagram'].map(first)).toEqual([
    'explainer',
    'form',
    'quiz',
    'chart',
  ]);
  expect([first('vídeo'), first('vide')]).toEqual([undefined, undefined]);
  // "línea" also begins "Línea de firma", but the complete name wins. One character is enough for
  // "表", whereas the single letter "h" finds nothing in the table below.
  expect(['línea', '表'].map((query) => docBlocksFor(query)[0]?.id)).toEqual(['line', 'table']);
});

test('what follows an alias describes it', () => {
  expect(typedDescription('floor plan of a kiosk')).toBe('of a kiosk');
  expect(createRows('venn')[0]?.phrase).toBe('Venn diagram');
  // An unknown query falls back to the full list instead of an empty one.
  expect(createRows('nothing that is known')).toHaveLength(15);
});

test.each([
  ['h', []],
  ['he', ['heading1', 'heading2', 'heading3', 'header']],
  ['Tódo', ['checklist']],
  ['footn ', ['footnote']],
  ['ta', ['table', 'contents', 'checklist']],
  ['con', ['contents', 'contactFields', 'arrow', 'line', 'elbowArrow', 'curvedArrow']],
  ['check boxes', ['boxesField']],
  ['captio', ['caption']],
  ['audio', ['sound']],
  ['bullet list', ['bullets']],
  ['to do', ['checklist']],
  ['horizontal line', ['divider']],
  ['code block', ['code']],
  ['footnotes', ['footnote']],
  ['block quote', ['quote']],
])('behind "/", %j finds %j', (query, ids) => {
  expect(docBlocksFor(query).map(({ id }) => id)).toEqual(ids);
});

test('a block is found by its name in the person’s language, before what only has a word like it', () => {
  setToolStrings({
    'menus.table': 'Tabelle',
    'menus.footnote': 'Fußnote',
    'menus.numbers': 'Tabulierte Liste',
  });
  // Both translated names that begin with "tab" precede contents, which has no translation set
  // here.
  expect(docBlocksFor('tab').map(({ id }) => id)).toEqual(['numbers', 'table', 'contents']);
  expect(docBlocksFor('fußn').map(({ id }) => id)).toEqual(['footnote']);
});

test('ideas are read while they arrive, and what is no idea is passed over', () => {
  // Braces inside a quoted dataset must survive. The unknown kind, the quiz without a description
  // and the prose line are dropped, while the last line, cut off inside its dataset, still yields
  // its description.
  const reply = [
    '::: chart Visitors by month {dataset="Visitors {2026}"}',
    ' :::image The quay {source=search}',
    '::: hologram A gull',
    '::: quiz',
    'Here you are:',
    '::: table Fares {dataset="Fa',
  ];
  expect(parseIdeas(reply.join('\n'))).toEqual([
    { kind: 'chart', description: 'Visitors by month', dataset: 'Visitors {2026}' },
    { kind: 'image', description: 'The quay', source: 'search' },
    { kind: 'table', description: 'Fares' },
  ]);
});

test('rows that ideas speak for come first; a second idea for one row has none', () => {
  const ideas = parseIdeas('::: quiz a\n::: image b {source=search}\n::: quiz c\n::: diagram d');
  const ranked = rankCreates(createRows(''), ideas).map(rowKey);
  // The second quiz idea takes no place, so diagram moves up to third; image|generate, which no
  // idea names, leads the remaining rows.
  expect(ranked.slice(0, 4)).toEqual(['quiz|', 'image|search', 'diagram|', 'image|generate']);
  // Ranking only reorders: no row is lost or doubled.
  expect(ranked).toHaveLength(15);
});
