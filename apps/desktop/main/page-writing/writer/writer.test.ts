import { expect, test } from 'vitest';
import { createPromptLoader, PROMPTS_ROOT } from '../prompts/prompt-loader.ts';
import { markSlide, placeMark } from './block-mark.ts';
import { buildContextPack } from './context-pack.ts';
import { columnFact, columnTotal } from './dataset-facts.ts';
import { snapshotOf } from './snapshot.ts';
import { fitPack, markEmptyBlock } from './stable-text.ts';
import {
  cleanBoxAsk,
  cleanCellAsk,
  declinedKinds,
  modeFor,
  normalizeWriterInput,
  prepareWriterInput,
} from './writer-input.ts';
import { buildWriterRequest } from './writer-request.ts';

const stable = '<document kind="doc" title="T">\n# Plan\nFirst words ⟦current block⟧\nLast line\n</document>';
const page = { kind: 'doc', stable };
const prompt = (name: string, vars = {}) => `${name} ${JSON.stringify(vars)}`;

test.each([
  ['- ', 'block'],
  ['# Title\n', 'block'],
  ['It holds:\n', 'block'],
  ['Words.\n', 'sentence'],
  ['a\n\n', 'block'],
  ['今日は', 'sentence'],
  ['some wor', 'word'],
  ['some words ', 'sentence'],
])('after %j a %s is wanted', (before, mode) => {
  expect(modeFor(before)).toBe(mode);
});

test('asks are made sure of', () => {
  expect(cleanCellAsk({ column: ' "Price" <b>\n', room: 'wide' })).toEqual({ column: 'Price b', room: 40 });
  expect(cleanCellAsk({ room: 500 })).toEqual({ column: '', room: 120 });
  expect(cleanBoxAsk({ slide: 'no caret' })).toBeUndefined();
  expect(cleanBoxAsk({ slide: '</slide>a ⟨CURSOR⟩', n: 3.4, room: 'x' })).toEqual({
    slide: 'a ⟨CURSOR⟩',
    n: 3,
    of: 1,
    room: 12,
  });
  expect(
    declinedKinds([{ kind: 'chart' }, { kind: 'graph' }, { kind: 'quiz' }, null, { kind: 'x' }], 'a quiz\n'),
  ).toEqual(['chart']);
});

test('an instruction is all that counts', () => {
  const ask = {
    before: 'a\n',
    instruction: ' make\n<b> it < 9 words ',
    declined: [{ kind: 'chart' }],
    cell: { column: '', room: 1 },
  };
  expect(normalizeWriterInput(page, ask, 'habits')).toMatchObject({
    mode: 'block',
    instruction: 'make b it < 9 words',
    declined: [],
    habits: '',
    forced: true,
  });
  expect(normalizeWriterInput(page, { before: 'wor', wordDone: true })).toMatchObject({
    mode: 'sentence',
    newWord: true,
  });
  expect(
    normalizeWriterInput(page, { before: 'wor', box: { slide: '⟨CURSOR⟩', n: 1, of: 1, room: 50 } }).box,
  ).toBeUndefined();
});

test('the lines around the caret say where it is', () => {
  const tailOf = (ask: object, context: object = page) =>
    prepareWriterInput(
      context as typeof page,
      normalizeWriterInput(context as typeof page, ask, 'likes <charts>'),
    );
  expect(
    tailOf({ before: 'One two', after: ' three', next: '\n', declined: [{ kind: 'quiz' }] }),
  ).toMatchObject({
    callId: 'autocomplete.word',
    tail: '<editor kind="doc" at="mid-word" typed="two">\nOne two⟨CURSOR⟩ three\n</editor>\n<declined>quiz</declined>\n<habits>likes charts</habits>',
  });
  expect(tailOf({ before: 'a\n\n', next: 'Then' })).toMatchObject({ gap: true, callId: 'autocomplete.gap' });
  const box = { slide: 'A ⟨CURSOR⟩', n: 2, of: 5, room: 80 };
  expect(tailOf({ before: '', box }, { ...page, kind: 'deck' }).tail).toContain(
    '<slide n="2" of="5">A ⟨CURSOR⟩</slide>\n<editor kind="deck" at="slide-slot" room="about 80 characters">',
  );
});

test('the mark of the current block goes along with the person', () => {
  expect(placeMark(stable, 'The first words', 'The first words and', '')).toBe(stable);
  const moved = placeMark(stable, 'here', '# Plan\nFirst words here\nLast line', '');
  expect(moved).toContain('First words here\n⟦current block⟧\n</document>');
  // Of a new block only a letter is written, which many lines have.
  expect(placeMark(stable, 'here', '# Plan\nFirst words here\nLast line\nP', '')).toContain(
    '# Plan\nFirst words here\nLast line\n\n⟦current block⟧\n</document>',
  );
  expect(placeMark(stable, '', '# Plan\n', 'First words')).toContain('# Plan\n⟦current block⟧\n\nFirst words');
  expect(placeMark('no document', 'a', 'b', '')).toBe('no document');
  const deck = '<document>\n[Slide 1 of 2]\nOne ⟦current block⟧\n[Slide 2 of 2]\nTwo\n</document>';
  expect(markSlide(deck, '', 2, 'Two ')).toBe(
    '<document>\n[Slide 1 of 2]\nOne\n[Slide 2 of 2]\nTwo ⟦current block⟧\n</document>',
  );
  expect(markSlide(deck, '', 2, '')).toContain('Two\n⟦current block⟧\n</document>');
});

test('each ask becomes one request', () => {
  const route = { maxTokens: 5, temperature: 0.2 };
  const json = buildWriterRequest(page, { before: 'Hello wor' }, { prompt, route });
  expect(json).toMatchObject({ json: true, words: '', prefill: '', maxTokens: 5 });
  expect(json.messages).toHaveLength(1);
  expect(Object.keys((json as { answerSchema: { properties: object } }).answerSchema.properties)).toEqual([
    'form',
    'text',
  ]);
  const opened = buildWriterRequest(page, { before: 'Hello wor' }, { prompt, route, answerPrefill: true });
  expect(opened.prefill).toBe('<suggestion form="text">Hello wor');
  expect(opened.messages.at(-1)).toEqual({ role: 'assistant', content: opened.prefill });

  const element = { element: { kind: 'chart', typed: 'sales  by' } };
  expect(buildWriterRequest(page, element, { prompt, answerPrefill: true })).toMatchObject({
    callId: 'autocomplete.describe',
    prefill: '::: chart sales by',
  });
  expect(buildWriterRequest(page, { element: { rank: true, hint: 'a "b"' } }, { prompt })).toMatchObject({
    callId: 'autocomplete.ideas',
    prefill: '',
    system: 'element-create/describe {"whole":true}',
  });
  expect(buildWriterRequest(page, { element: { kind: 'unicorn' } }, { prompt })).toMatchObject({
    mode: 'sentence',
  });
  const boxes = { refs: ['a b', '!'], slide: 's', patterns: 'p' };
  expect(buildWriterRequest(page, { boxes }, { prompt })).toMatchObject({
    callId: 'autocomplete.boxes',
    refs: ['ab'],
  });
});

test('facts about data are short and add up', () => {
  const price = { name: 'Price', numeric: { min: 1, max: 4, median: 2, mean: 2.45 }, nullRate: 0.2 };
  expect([
    columnTotal(price, 10),
    columnTotal({ ...price, numeric: { ...price.numeric, max: 4.5 } }, 10),
  ]).toEqual([20, 19.6]);
  expect(columnFact(price, 10)).toBe('Price: each from 1 to 4; median 2; average 2.45; all together 20');
  const top = Array.from({ length: 20 }, (_, n) => ({ value: `v${n}`, count: 3 }));
  expect(columnFact({ name: 'Town', cardinality: 30, categorical: { top } })).toBe(
    'Town: v0 3 rows, v1 3 rows, v2 3 rows, v3 3 rows, v4 3 rows, and 25 more (30 different values)',
  );
  expect(columnFact({ name: 'Town', type: 'text', categorical: { top } })).toBe('Town: text');
});

test('the page’s text keeps room for what else belongs to it', async () => {
  expect(
    fitPack(
      [
        { source: 's', text: 'x'.repeat(900) },
        { source: 't', text: 'y' },
      ],
      500,
    ),
  ).toHaveLength(500);
  expect(markEmptyBlock('a\n\nb', 'b', 'a')).toBe('a\n\nb ⟦current block⟧');
  expect(markEmptyBlock('a\nb', '', 'a')).toBe('a\n⟦current block⟧\nb');

  const doc = ['# Visitors', ...Array.from({ length: 400 }, (_, n) => `Line ${n} of the long text.`)].join(
    '\n',
  );
  const datasets = [
    { name: 'Visitors', columns: ['Month'], rows: 12 },
    { name: 'Boats', columns: ['Name'], rows: 0 },
  ];
  const asked: string[] = [];
  const pack = await buildContextPack(
    {
      pagePath: 'a.html',
      doc,
      kind: 'doc',
      title: 'Untitled',
      block: 'Line 300 of the long text.',
      heading: '',
      prev: 'Line 299 of the long text.',
    },
    {
      readFile: async () => null,
      async search(query) {
        asked.push(query);
        return [{ path: 'b.html', text: 'Another  file' }];
      },
    },
    { systemChars: 100, datasets, plan: 'The plan' },
  );
  expect(pack.snapshot.length).toBeLessThan(6100);
  expect(pack.snapshot).toMatch(/^# Visitors\n…[\s\S]*Line 299 of the long text\.\n⟦current block⟧\nLine 301/);
  expect(pack).toMatchObject({ title: '', dataAbout: true, sources: 1, pack: '[source: b.html] Another file' });
  expect(pack.stable).toContain('- Boats: Name\n');
  expect(pack.stableText).not.toContain('Boats');
  expect(pack.stableBare).not.toContain('The plan');
  expect(asked[0]).toContain('Line 300');
});

test('a long page marks the block that is written, however long that is', () => {
  const long = 'One of many words. '.repeat(60).trim();
  const lines = Array.from({ length: 400 }, (_, n) => `Line ${n} of the long text.`);
  const doc = [...lines, long, '', 'The end.'].join('\n');
  expect(snapshotOf(doc, long, 'Line 399 of the long text.')).toMatch(
    /Line 399 of the long text\.\n⟦current block⟧\n\nThe end\.$/,
  );
  expect(snapshotOf('# The sales\n\nThey rose.\n\nThe\n\nThe end.', 'The', 'They rose.')).toBe(
    '# The sales\n\nThey rose.\n\n⟦current block⟧\n\nThe end.',
  );
  expect(snapshotOf(doc, '', long)).toMatch(/One of man…\n⟦current block⟧\n\nThe end\.$/);
  expect(snapshotOf(doc, `${long} And more.`, long)).toMatch(/ And more\. ⟦current block⟧\n\nThe end\.$/);
});

test('every text that tells a model its task is whole, and its example is read as it is meant', async () => {
  const warnings: string[] = [];
  const loader = createPromptLoader({
    logger: { warn: (line) => warnings.push(line) },
    promptsRoot: PROMPTS_ROOT,
  });
  const text = {
    elementKinds: 'chart, table',
    kind: 'document',
    locale: 'en',
    language: 'English',
    maxChars: '60',
    fixed: '(none)',
  };
  const example = (name: string, vars = {}) => {
    const composed = loader.buildPrompt(name, { ...text, ...vars });
    expect(composed).not.toMatch(/\{\{|undefined/);
    return /<example>\n([\s\S]*?)\n<\/example>/.exec(composed)?.[1] ?? '';
  };
  const { readSuggestion, readSuggestionJson } = await import('../suggestions/read-suggestion.ts');
  const { cleanBoxes } = await import('../suggestions/boxes-reply.ts');
  const { cleanElementIdeas } = await import('../suggestions/element-replies.ts');
  const { readSemanticCheck } = await import('../intelligence/items.ts');
  const { cleanPageName } = await import('../intelligence/page-name.ts');
  const { elementKind } = await import('#shared/page/making/element-kinds.ts');
  for (const name of ['autocomplete/writer', 'autocomplete/next-block-gap']) {
    expect(readSuggestion(example(name))).toMatchObject({ done: true });
    expect(readSuggestionJson(example(name, { json: true }))).toMatchObject({ done: true });
  }
  expect(
    cleanBoxes(example('autocomplete/next-block-boxes'), ['fact'], { complete: true }).split('==='),
  ).toHaveLength(5);
  expect(
    cleanElementIdeas(example('element-create/describe', { whole: true }), [], elementKind).split('\n'),
  ).toHaveLength(2);
  expect(
    readSemanticCheck(example('page-intelligence/semantic-check', { deck: true, slides: '3' }))[0]?.change,
  ).toMatchObject({ kind: 'replace' });
  expect(cleanPageName(example('page-intelligence/name'))).toBe('Harbour festival budget');
  const element = {
    elementHtml: '<p data-lx-draw>',
    cssSelector: 'p',
    pageHasBoot: false,
    visualContract: 'doc@v1',
  };
  expect(loader.buildSystemPrompt(element)).toContain('```html');
  expect(loader.buildSystemPrompt({ elements: [element, element] })).toContain('"newHtml"');
  expect(warnings).toEqual([]);
});
