/*
 * Drives a real proofreader through its messages and choices, with fake timers and with storage
 * and `fetch` replaced. Queued answers go in through `fetch`; the tests then read the card from
 * the store, the requests from `asked` and the commands to the page from `sent`. These are shared
 * variables that are set anew before each test, so the order of steps within a test matters:
 * answers must be queued before the check that uses them. The last two tests call single functions
 * directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { busyRetryDelay } from './auto-check.ts';
import { followBlocks } from './card-steps.ts';
import { CONSENT_KEY, type Proofreader, startProofreader } from './proofreader.ts';

let reader: Proofreader;
let sent: ToolbarAction[];
/** What was asked, and how the next requests are answered: by a status, or by wrong words. */
let asked: { blocks: { key: string; text: string }[]; lang: string }[];
/**
 * A number is a failing status; a list holds issues written as "key|original", so 'b0|aa' is the
 * word aa in the first block.
 */
let answers: (number | string[])[];
let stored: Map<string, string>;
let documents = 0;
/**
 * The count goes on through all tests: what is ignored is remembered by path, and a path used
 * twice would carry it into the next test.
 */
const newDocument = () => `w/${++documents}.html`;

beforeEach(() => {
  vi.useFakeTimers();
  [sent, asked, answers] = [[], [], []];
  // Consent is read once, when a proofreader starts, so it must be stored before the one below is
  // made.
  stored = new Map([[CONSENT_KEY, '1']]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const request = JSON.parse(body);
    asked.push(request);
    // With nothing queued, the request succeeds and finds no issues.
    const answer = answers.shift() ?? [];
    if (typeof answer === 'number') return Response.json({}, { status: answer });
    const issues = answer.map((place) => {
      const [key, original] = place.split('|');
      const known: Record<string, string> = { teh: 'the', becaus: 'because' };
      // An unknown word gets an exclamation mark, aa becoming aa!, since an issue whose suggestion
      // equals its original is dropped.
      const suggestion = known[original!] ?? `${original}!`;
      return { key, original, suggestion, kind: 'spelling' };
    });
    return Response.json({ issues });
  });
  reader = startProofreader(
    (action) => sent.push(action),
    () => {},
    newDocument(),
  );
});
afterEach(() => {
  reader.end();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Moving the fake clock by one millisecond also lets the pending promises run; a retry, which
 * waits seconds, isn't reached.
 */
const settled = () => vi.advanceTimersByTimeAsync(1);
/** Every text is a block. */
function check(...texts: string[]): Promise<unknown> {
  reader.hear({ open: 'proofread', lang: 'en', blocks: texts.map((text, i) => ({ key: `b${i}`, text })) });
  return settled();
}
/** "kind fixed: issues", with the shown one in brackets. */
function card(): string {
  const now = reader.view.get().card;
  if (now?.kind !== 'list') return now ? `${now.kind}${'fixed' in now ? ` ${now.fixed}` : ''}` : 'none';
  return `${now.fixed}: ${now.issues.map(({ original }, i) => (i === now.at ? `[${original}]` : original)).join(' ')}`;
}
const lastCommand = () => {
  const { command, value } = sent.at(-1)!;
  // Some commands, such as `docProofEnd`, are sent without a value.
  const { issues, apply, current } = JSON.parse(value ?? '{}');
  const words = (list?: { original: string }[]) => list?.map(({ original }) => original).join(' ');
  return { command, apply: words(apply), issues: words(issues), current: current?.original };
};

test('an issue that was dealt with makes room for the next one; the page hears all of it', async () => {
  // Two of the six don't reach the card: the repeated 'b0|aa', and 'gone', which isn't in the text
  // of its block.
  answers = [['b0|aa', 'b0|bb', 'b0|aa', 'b0|gone', 'b1|cc', 'b1|aa']];
  await check('aa bb', 'cc aa');
  expect(card()).toBe('0: [aa] bb cc aa');
  // Index 2 is cc. Once it is accepted, the place stays at 2, where the aa of the second block now
  // stands.
  reader.show(2);
  reader.choose('accept', 'b1|cc');
  expect(card()).toBe('1: aa bb [aa]');
  expect(lastCommand()).toEqual({ command: 'docProofApply', apply: 'cc', issues: 'aa bb aa', current: 'aa' });
  // With the list open already, `openCheck` changes nothing. `ignoreAll` then takes aa out of both
  // blocks, and the count of mended issues stays at 1.
  reader.hear({ proofChip: { action: 'openCheck', id: 'b0|aa' } });
  reader.choose('ignoreAll', 'b0|aa');
  expect(card()).toBe('1: [bb]');
  reader.choose('accept', 'b0|bb');
  expect(card()).toBe('done 2');
  expect(lastCommand()).toEqual({ command: 'docProofApply', apply: 'bb', issues: '', current: undefined });

  // What was ignored isn't told again, nor a word of the person's own, however it is written.
  stored.set('lx.docDictionary', '["BB"]');
  answers = [['b0|aa', 'b0|bb', 'b0|dd']];
  await check('aa bb dd');
  expect(card()).toBe('0: [dd]');
});

test('what was ignored in a document isn’t told again when it opens once more, nor under its new name', async () => {
  const open = (path: string) => {
    reader.end();
    reader = startProofreader(
      (action) => sent.push(action),
      () => {},
      path,
    );
  };
  const found = async () => {
    answers = [['b0|aa', 'b0|bb', 'b0|cc']];
    await check('aa bb cc');
    return card();
  };
  open('w/Plan.html');
  await found();
  reader.choose('ignoreAll', 'b0|aa');
  reader.choose('ignore', 'b0|bb');
  // What was ignored goes along to the new path, while another document still hears of all three
  // words.
  reader.movedTo('w/Offer.html');
  open('w/Other.html');
  expect(await found()).toBe('0: [aa] bb cc');
  open('w/Offer.html');
  expect(await found()).toBe('0: [cc]');
});

test.each([
  ['as words', 'teh cat on teh mat'],
  ['in others, as all words do where none are parted', 'atehb on ctehd'],
])('a mistake that stands twice in a block is there until both are mended: %s', async (_, text) => {
  // One answer covers both places. Accepting mends one of them in the reader's copy of the text,
  // and the issue stays listed while the other is left, so the count rises to 1 before teh goes.
  answers = [['b0|teh', 'b0|on']];
  await check(text);
  reader.choose('accept', 'b0|teh');
  expect(card()).toBe('1: [teh] on');
  reader.choose('accept', 'b0|teh');
  expect(card()).toBe('2: [on]');
});

test('a word whose end is missing twice is there until both are mended', async () => {
  answers = [['b0|becaus', 'b0|on']];
  // The mended word because still contains becaus, which must not keep the issue open after the
  // second time.
  await check('becaus it is on, becaus');
  reader.choose('accept', 'b0|becaus');
  expect(card()).toBe('1: [becaus] on');
  reader.choose('accept', 'b0|becaus');
  expect(card()).toBe('2: [on]');
});

test('a word that is mended is no mistake any more where it is a part of others', async () => {
  answers = [['b0|is', 'b0|on']];
  await check('This is on');
  reader.choose('accept', 'b0|is');
  expect(card()).toBe('1: [on]');
});

test('a busy AI is asked six times at most; a newer check takes the place of one that waits', async () => {
  // The first request goes out at once, the others after two and four seconds: three in all.
  answers = [503, 503, ['b0|aa']];
  await check('aa');
  expect([card(), asked.length]).toEqual(['checking', 1]);
  await vi.advanceTimersByTimeAsync(4000);
  expect([card(), asked.length]).toEqual(['0: [aa]', 3]);

  // Five pauses allow six tries, which brings the count from 3 to 9.
  answers = Array(6).fill(503);
  await check('aa');
  await vi.advanceTimersByTimeAsync(60_000);
  expect([card(), asked.length]).toEqual(['error', 9]);

  // The old check takes the 503 and is aborted while it waits, so it never asks again; the new one
  // takes the empty answer. That makes 11.
  answers = [503, []];
  await check('old');
  await check('new');
  await vi.advanceTimersByTimeAsync(60_000);
  expect([card(), asked.length]).toEqual(['done 0', 11]);
});

test('nothing is sent without words or without consent', async () => {
  await check();
  expect([card(), asked.length]).toEqual(['done 0', 0]);
  // The running proofreader already holds its consent, so clearing the storage takes effect only
  // in a new one.
  stored.clear();
  reader = startProofreader(
    (action) => sent.push(action),
    () => {},
    newDocument(),
  );
  await check('aa');
  expect([card(), asked.length]).toEqual(['consent', 0]);
  // Only a 503 is tried again; a 500 shows the error after a single request.
  answers = [500];
  reader.agree();
  await settled();
  expect([card(), asked.length]).toEqual(['error', 1]);
  reader.again();
  await settled();
  expect([card(), asked.length]).toEqual(['done 0', 2]);
  expect(stored.has(CONSENT_KEY)).toBe(true);
});

test('a long text is sent whole, in portions that an AI reads to their end', async () => {
  // 1200 sentences make 25,199 characters. The block is cut after 571 sentences, at 11,990, then
  // again, and 58 sentences remain. Each cut drops the space behind it, hence the join with one
  // space.
  const long = 'A sentence of words. '.repeat(1200).trim();
  await check(long, ...Array(100).fill('short'));
  await vi.advanceTimersByTimeAsync(100);
  expect(asked.every(({ blocks }) => blocks.length <= 60)).toBe(true);
  const lengths = asked.map(({ blocks }) => blocks.reduce((sum, { text }) => sum + text.length, 0));
  expect(Math.max(...lengths)).toBeLessThanOrEqual(12_000);
  const parts = asked.flatMap(({ blocks }) => blocks).filter(({ key }) => key === 'b0');
  expect(parts.map(({ text }) => text).join(' ')).toBe(long);
  expect(parts.every(({ text }) => text.endsWith('.'))).toBe(true);
});

test('the automatic check asks only for what it does not know, also when it was interrupted', async () => {
  stored.set('lx_doc_typing_prefs', '{"spellcheck":true,"spellcheckChosen":true}');
  const texts = Array.from({ length: 130 }, (_, i) => `aa ${i}`);
  const type = (...first: string[]) => {
    const blocks = [...first, ...texts].map((text, i) => ({ key: `b${i}`, text }));
    reader.hear({ open: 'proofread', auto: true, lang: 'en', blocks });
  };
  // The 130 blocks make portions of 60, 60 and 10. The first is learned at once; the second meets
  // a busy AI and waits.
  answers = [['b0|aa'], 503];
  type();
  await vi.advanceTimersByTimeAsync(10);
  expect(asked.map(({ blocks }) => blocks.length)).toEqual([60, 60]);
  // Every key moves on by one, but the first 60 texts are known. What remains is the new block and
  // aa 60 to aa 129: 71 blocks, sent as 60 and 11. The issue found in b0 now belongs to b1.
  type('new');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked.slice(2).map(({ blocks }) => [blocks.length, blocks[0]!.text])).toEqual([
    [60, 'new'],
    [11, 'aa 119'],
  ]);
  expect(lastCommand()).toMatchObject({ command: 'docProofMark', issues: 'aa' });
  expect(reader.view.get().found.map(({ key }) => key)).toEqual(['b1']);
});

test('issues follow their blocks when the page counts them anew', () => {
  const blocks = (text: string) => text.split('/').map((each, i) => ({ key: `b${i}`, text: each }));
  const issues = ['b0|aa', 'b2|bb', 'b2|cc'].map((place) => ({
    key: place.slice(0, 2),
    original: place.slice(3),
  }));
  // The last block was itself changed, yet its issues go to b4, even cc, which no longer stands
  // there: following doesn't look for the word.
  const keys = followBlocks(issues, blocks('aa/x/bb cc'), blocks('new/aa/x/y/more bb'));
  expect(keys.map(({ key, original }) => `${key}|${original}`)).toEqual(['b1|aa', 'b4|bb', 'b4|cc']);
});

test.each([
  [0, 9, 3000],
  [119_999, 10, 6000],
  [120_000, 1, null],
])('after %s ms and %s tries, the automatic check waits %s ms', (passed, tries, wait) => {
  // Time decides when to give up, not tries: the tenth try still waits just before two minutes,
  // the first gets null once they have passed. Starting at 5 shows that the difference counts, not
  // the clock itself.
  expect(busyRetryDelay(5, 5 + passed, tries)).toBe(wait);
});
