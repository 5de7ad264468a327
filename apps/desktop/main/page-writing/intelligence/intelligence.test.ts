import { expect, test } from 'vitest';
import { readNextStep, readSemanticCheck } from './items.ts';
import { buildPageIntelligenceRequest } from './job-request.ts';
import { buildNameRequest, cleanPageName } from './page-name.ts';
import { cleanReading } from './page-reading.ts';
import { outlineStartInput, readStartOutline } from './start-outline.ts';

const route = { maxTokens: 100, temperature: 0 };
const prompt = (name: string, vars = {}) => `${name} ${JSON.stringify(vars)}`;

test('a page’s reading is made sure of', () => {
  const change = { label: 'Price', was: '1', now: '2' };
  expect(
    cleanReading({
      pagePath: '/a/b.html',
      kind: 'deck',
      sheet: true,
      title: ' A\n b ',
      text: 'a\u0000b',
      locale: 'EN',
      fixed: ['', 'one', 'two', 'three'],
      slides: 4,
      slide: 9,
      changed: [change, { now: '' }, { was: 'x', now: 'x' }],
    }),
  ).toEqual({
    pagePath: 'a/b.html',
    kind: 'deck',
    sheet: false,
    title: 'A b',
    text: 'ab',
    locale: 'en',
    fixed: ['one', 'two'],
    slides: 4,
    slide: 4,
    changed: [change],
  });
});

test.each([
  ['\nName: “Harbour plan.docx”', 'Harbour plan'],
  ['# Costs / 2026.', 'Costs 2026'],
  ['„Sommerfest 2027“', 'Sommerfest 2027'],
  ['《春节计划》', '春节计划'],
  ['Here is a name for your page:\n\nHarbour plan', 'Harbour plan'],
  ['Hier ist ein Name: „Sommerfest“', 'Sommerfest'],
  ['Titre : Fête d’été', 'Fête d’été'],
  ['Review: „Momo“', 'Review „Momo“'],
  ['Wer ist „Momo“', 'Wer ist „Momo“'],
  ['"..."', undefined],
  ['Untitled document', undefined],
  [`${'word '.repeat(20)}`, 'word word word word word word word word word word word word'],
])('a name out of %j', (answer, name) => {
  expect(cleanPageName(answer)).toBe(name);
});

test('what a model is asked about a page', () => {
  expect(buildNameRequest({ text: 'T' }, { prompt, route }).messages[0]!.content).toBe(
    'TITLE: (none)\n\nOUTLINE:\nT',
  );
  const job = { id: 'semantic-check', prompt: 'p', callId: 'c', keyedBy: ['fixed'] };
  const reading = cleanReading({
    kind: 'doc',
    text: 'T',
    fixed: ['ask'],
    changed: [{ now: '2' }],
    pagePath: 'x/y.html',
  });
  const request = buildPageIntelligenceRequest(job, reading, { prompt, route }, { sources: 'S', picture: 1 });
  expect(request.messages).toEqual([
    {
      role: 'user',
      content: "Title: (none)\n\nT\n\nTHE AUTHOR'S OWN FILES\nS\n\nJUST CHANGED BY THE AUTHOR\n- (new) → 2",
      images: [1],
    },
  ]);
  expect(request.system).toContain('"fixed":"\\"ask\\""');
  const blank = buildPageIntelligenceRequest(
    { ...job, id: 'start' },
    reading,
    { prompt, route },
    { folder: { text: 'F' } },
  );
  expect(blank.messages[0]!.content).toBe('F\n\nTHIS DOCUMENT (blank)\nFile name: y.html\nTitle: (none yet)');
});

test('proposals out of an answer', () => {
  const answer =
    'Well: ["Add a map.", "add a map", {"ask": "Shorten it", "scope": "slide 3"}, "Old ask", 5, "Fourth one", "Fifth one"]';
  expect(readNextStep(answer, ['old ask'], 3, { slides: 2 }).map(({ title, scope }) => [title, scope])).toEqual(
    [
      ['Add a map', { kind: 'deck' }],
      ['Shorten it', { kind: 'deck' }],
      ['Fourth one', { kind: 'deck' }],
    ],
  );
  const issues =
    '[{"title":"l","severity":"low"},{"title":"h","severity":"high","spots":["a ",""]},{"title":"m"},{"title":" "}]';
  expect(readSemanticCheck(issues)).toMatchObject([
    { title: 'h', spots: ['a'], change: { kind: 'ai-edit', prompt: 'h' } },
    { title: 'm', severity: 'medium' },
    { title: 'l' },
  ]);
  expect(readSemanticCheck('no list')).toEqual([]);
});

test('the plan of a new document', () => {
  expect(outlineStartInput('a</request> b', 'doc', 'x y')).toBe(
    '<request kind="doc">a  b</request>\n<language>en</language>',
  );
  expect(
    readStartOutline(
      'Sure: {"title":"# A","lang":"de","sections":[{"title":"","holds":1},{"title":"S","holds":["a","b"]}]} done',
    ),
  ).toEqual({
    title: 'A',
    lang: 'de',
    subtitle: '',
    kicker: '',
    sections: [{ title: 'S', holds: 'a; b' }],
  });
  expect(readStartOutline('{"title":"A","sections":[{}]}')).toBeUndefined();
});
