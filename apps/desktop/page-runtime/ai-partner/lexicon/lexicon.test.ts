import { afterEach, expect, test, vi } from 'vitest';
import { complete } from './complete.ts';
import { lexiconFor, modelFor } from './lexicon-file.ts';
import { rank, wordDone } from './rank.ts';
import { splitCaret } from './tokens.ts';
import { addLexicon, addText, DOC_WEIGHT, emptyModel, type LexiconFile, prefixRange } from './word-model.ts';

afterEach(() => vi.unstubAllGlobals());

const ENGLISH: LexiconFile = {
  vocab: [
    ...([
      ['the', 900],
      ['win', 90],
      ['winter', 40],
      ['window', 50],
      ['because', 300],
      ['become', 60],
    ] as const),
    ...([
      ['beach', 20],
      ['beautiful', 80],
      ['every', 70],
      ['everything', 90],
    ] as const),
  ].map(([word, count]) => [word, count]),
};

function page(...texts: string[]) {
  const model = emptyModel();
  addLexicon(model, ENGLISH);
  for (const text of texts) addText(model, text, DOC_WEIGHT);
  return model;
}

test.each<[string, ReturnType<typeof splitCaret>]>([
  ['It is late. We went to the Win', { prev: ['We', 'went', 'to', 'the'], prefix: 'Win' }],
  ['It costs 3.50 and doesn’t ', { prev: ['It', 'costs', '3', '50', 'and', 'doesn’t'], prefix: '' }],
  ['It is late. ', { prev: [], prefix: '' }],
  ['我们去', { prev: ['我们去'], prefix: '' }],
])('the caret after "%s"', (before, split) => {
  expect(splitCaret(before)).toEqual(split);
});

test.each<[string, string[], string, string | undefined]>([
  ['a name of the page', ['We meet in the Wintergarden.'], 'Win', 'tergarden'],
  ['but not where another word is being written', ['We meet in the Wintergarden.'], 'win', undefined],
  ['a common word', [], 'bec', 'ause'],
  ['in capitals', [], 'BEC', 'AUSE'],
  ['nothing for a whole word', [], 'the', undefined],
  ['nothing where several are as likely', [], 'stat', undefined],
  ['nothing for two letters', [], 'be', undefined],
  ['what may be a slip isn’t learnt', ['We recieve it.'], 'rec', undefined],
  ['a term that is used again', ['We knurl it.', 'They knurl it.'], 'knu', 'rl'],
  ['what the page said in this place', ['a long beach', 'a long beach', 'a long beach'], 'a long bea', 'ch'],
])('a word is finished: %s', (_, texts, before, rest) => {
  const { prev, prefix } = splitCaret(before);
  expect(complete(page(...texts), { prev, prefix, rejected: new Set() })?.text).toBe(rest);
});

test('a word that was typed past is not offered again', () => {
  const asked = { prev: [], prefix: 'bec', rejected: new Set(['because']) };
  expect(complete(page(), asked)?.word).not.toBe('because');
});

test('a place that was seen counts, and is trusted by how often it was seen', () => {
  const model = page('the winter', 'the winter');
  const [first, second] = rank(model, ['the'], ['window', 'winter']);
  expect([first!.w, second!.w]).toEqual(['winter', 'window']);
  expect(first!.evidence).toBe(2 * DOC_WEIGHT);
  expect(second!.evidence).toBe(0);
  const alone = rank(emptyModel(), [], ['a', 'b']);
  expect(alone.map(({ p }) => p)).toEqual([0.5, 0.5]);
});

test('a word is whole when no longer one is used more', () => {
  const model = page();
  expect(['every', 'because', 'b', 'th', 'beck'].map((word) => wordDone(model, word))).toEqual([
    ...[false, true, false, false, false],
  ]);
});

test('the two forms of a language’s file, and what is wrong in one', () => {
  const model = emptyModel();
  const vocab = [
    ['-x', 4],
    ['ok', -3],
    ['東京', 4],
    [null, 1],
  ] as unknown as LexiconFile['vocab'];
  addLexicon(model, { vocab, bi: { the: ['sea', 2, 'odd'] }, bigrams: [['the', 'never', 9]] });
  addLexicon(model, {
    trigrams: [
      ['to', 'the', 'sea', 5],
      ['to', 7, 'sea', 5],
    ],
  });
  const base = model.base!;
  expect([[...base.uni], [...base.bi.get('the')!], [...base.tri]]).toEqual([
    [['ok', 0]],
    [['sea', 2]],
    [['to the', new Map([['sea', 5]])]],
  ]);
  expect(prefixRange(base, '')).toEqual(['ok']);
});

test('how a word is written is learnt from where it stands inside a sentence', () => {
  const model = page('Harbour and Ada. The harbour.');
  expect(['harbour', 'ada'].map((word) => model.display.get(word))).toEqual(['harbour', 'Ada']);
});

test('a language is fetched once, also when there is nothing to be had', async () => {
  const fetched = vi.fn(async () => new Response(null, { status: 404 }));
  vi.stubGlobal('fetch', fetched);
  expect(await lexiconFor('de')).toBeNull();
  expect(await Promise.all([lexiconFor('en'), lexiconFor('en')])).toEqual([null, null]);
  expect((await modelFor('en', async () => {})).base).toBeUndefined();
  expect(fetched).toHaveBeenCalledTimes(1);
});
