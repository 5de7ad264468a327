import { beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { startTextEditing } from '../../editing/session/text-session.ts';
import { addLexicon, emptyModel } from '../lexicon/word-model.ts';
import { entriesOf } from '../reading/page-entries.ts';
import { canBoxesFollow } from './after-heading.ts';
import { askAhead } from './ask-ahead.ts';
import { beforeFor } from './before-text.ts';
import { here } from './caret-spot.ts';
import { CTX_REACH_CHARS, withinReach } from './context-record.ts';
import { SEEN_MS } from './input-listeners.ts';
import { createRecorder } from './recorder.ts';
import { type Answer, answerAsked, openAskedPage } from './test-asked-page.ts';

vi.mock('../ai-connection.ts', () => ({
  asksThisComputer: () => isOwnModel,
  autocompleteFetch: (url: string, init: RequestInit) => answerAsked(url, init),
}));

let isOwnModel = false;

const { keyboard } = userEvent;
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const says =
  (suggestion: string, more = {}): Answer =>
  () => ({ suggestion, ...more });

function withEnglish(page: ReturnType<typeof openAskedPage>) {
  page.partner.state.words = emptyModel();
  addLexicon(page.partner.state.words, {
    vocab: [
      ['because', 300],
      ['become', 60],
      ['win', 90],
    ],
  });
  return page;
}

beforeAll(() => vi.stubGlobal('fetch', async () => new Response(null, { status: 404 })));

test('a pause asks once; who types what it says is asked nothing more', async () => {
  const page = openAskedPage('<h2>Water</h2><p>The river^</p><p>Next</p>', says(' rises in spring.'));
  await keyboard('s');
  await expect.poll(page.ghost).toBe(' rises in spring.');
  expect(page.contexts).toMatchObject([{ pagePath: 'notes/index.html', kind: 'doc', heading: 'Water' }]);
  expect(page.asked).toMatchObject([{ contextId: 'c1', before: '## Water\n\nThe rivers', next: 'Next' }]);
  await keyboard(' rises');
  await pause(800);
  expect([page.ghost(), page.asked.length]).toEqual([' in spring.', 1]);
  await keyboard(' up');
  // On a busy machine the next one may be there by now.
  expect(page.ghost()).not.toBe(' in spring.');
  await expect.poll(() => page.asked.length).toBe(2);
});

test('typing along goes on behind an apostrophe, which the page writes in the form of the language', async () => {
  const page = openAskedPage('<p>The river^</p>', says("'s high now."));
  await keyboard('s');
  await expect.poll(page.ghost).toBe("'s high now.");
  document.execCommand('insertText', false, '’');
  await keyboard('s h');
  await pause(300);
  expect([page.ghost(), page.asked.length]).toEqual(['igh now.', 1]);
});

test.each<[string, string, string, Partial<{ hasAi: boolean }>]>([
  ['after a deletion', '<p>The rivers^</p>', '{Backspace}', {}],
  ['within an equation', '<p>Let \\(x^</p>', '+', {}],
  ['where words follow', '<p>The ^river</p>', 'x', {}],
  ['in code', '<pre>let ^</pre>', 'x', {}],
  ['without an AI', '<p>The river^</p>', 's', { hasAi: false }],
])('nothing is asked %s', async (_, inner, keys, { hasAi = true }) => {
  const page = openAskedPage(inner, says(' x'), hasAi);
  await keyboard(keys);
  await pause(900);
  expect(page.asked).toEqual([]);
});

test('the next block is asked for as a sentence ends, and is there with Enter', async () => {
  const page = openAskedPage('<p>It rains^</p>', ({ before }) =>
    before!.endsWith('\n\n') ? { suggestion: 'So we stay.' } : { reason: 'empty' },
  );
  await keyboard('.');
  await expect.poll(() => page.ahead.map(({ before }) => before)).toContain('It rains.\n\n');
  await expect.poll(() => page.asked.length).toBe(1);
  await keyboard('{Enter}');
  await expect.poll(page.ghost).toBe('So we stay.');
  expect(page.asked).toHaveLength(1);
});

test('this computer’s own model is asked one thing after the other, and first what the person waits for', async () => {
  isOwnModel = true;
  const page = openAskedPage('<p>It rains^</p>', async ({ before, taken }) => {
    if (before!.endsWith('\n\n')) await pause(page.asked.length ? 0 : 5000);
    return { suggestion: taken ? ' So be it.' : ' We stay.' };
  });
  await keyboard('.');
  await expect.poll(() => page.ahead.length).toBe(3);
  isOwnModel = false;
  expect(page.asked).toHaveLength(1);
  expect(page.ahead.map(({ before }) => before)).toEqual([
    ...['It rains.\n\n', 'It rains. We stay.', 'It rains.\n\n'],
  ]);
});

test('what follows a suggestion is asked for while it shows, and is there once it is taken', async () => {
  const page = openAskedPage('<p>The river^</p>', ({ taken }) => ({
    suggestion: taken ? ' We wait.' : ' rises.',
  }));
  await keyboard('s');
  await expect.poll(() => page.ahead.length).toBe(1);
  expect(page.ahead[0]).toMatchObject({ before: 'The rivers rises.', taken: true });
  await keyboard('{Tab}');
  await expect.poll(page.ghost).toBe(' We wait.');
  expect(page.tab.textContent).toBe('The rivers rises.');
  expect(page.asked).toHaveLength(1);
});

test('a context that has expired is made anew, once', async () => {
  const page = openAskedPage('<p>The river^</p>', ({ contextId }) =>
    contextId === 'c1' ? { reason: 'expired' } : { suggestion: ' rises.' },
  );
  await keyboard('s');
  await expect.poll(page.ghost).toBe(' rises.');
  expect(page.asked.map(({ contextId }) => contextId)).toEqual(['c1', 'c2']);
});

test('what was suggested for an empty line goes when a picture takes its place', async () => {
  const page = openAskedPage('<p>It rains^</p>', ({ before }) =>
    before!.endsWith('\n\n') ? { suggestion: 'So we stay.' } : { reason: 'empty' },
  );
  await keyboard('.{Enter}');
  await expect.poll(page.ghost).toBe('So we stay.');
  document.execCommand('insertHTML', false, '<img alt="" width="80" height="40">');
  await expect.poll(page.ghost).toBeNull();
});

test('who types past five suggestions in a row is left alone, and asked whether they want any', async () => {
  const page = openAskedPage('<p>One^</p>', says(' ::', { mode: 'block' }));
  for (let n = 1; n <= 5; n++) {
    page.partner.ghost.show({
      block: page.tab.querySelector('p')!,
      before: '',
      text: '\n::: chart Rain',
      mode: 'block',
    });
    page.partner.state.ghost!.at -= SEEN_MS;
    expect([page.offers, page.partner.state.backoffUntil]).toEqual([0, 0]);
    await keyboard('x');
  }
  expect(page.offers).toBe(1);
  expect(page.partner.state.backoffUntil).toBeGreaterThan(Date.now());
  expect(page.partner.asking.offeredKinds('\n::: chart Rain')).toEqual(['chart']);
});

test('words are finished without an AI, but not the one that was typed past', async () => {
  const page = withEnglish(openAskedPage('<p>It is bec^</p>', says(''), false));
  await keyboard('a');
  expect(page.ghost()).toBe('use');
  await keyboard('{Backspace}');
  expect(page.ghost()).toBeNull();
  await keyboard('a');
  expect(page.ghost()).toBeNull();
  await keyboard('{Backspace}{Backspace}{Backspace}{Backspace} late bec');
  expect(page.ghost()).toBe('ause');
  expect(page.asked).toEqual([]);
});

test.each([
  ['<p>bec</p>', 'use'],
  ['<table><tbody><tr><td>bec</td><td></td></tr></tbody></table>', null],
])('on a slide, too, words of cells are not finished: %s', async (inner, ending) => {
  const page = withEnglish(openAskedPage('<p>^</p>', says(''), false));
  document.body.innerHTML = `<section data-lumivex-slide><div data-lumivex-box>${inner}</div></section>`;
  startTextEditing(document.querySelector<HTMLElement>('[data-lumivex-box]')!);
  getSelection()!.collapse(document.querySelector('p, td')!.firstChild, 3);
  await keyboard('a');
  expect(page.ghost()).toBe(ending);
});

test('a name is learnt with its sentence', async () => {
  const page = withEnglish(openAskedPage('<p>We meet in the Wintergarden^</p>', says(''), false));
  await keyboard('. The Win');
  expect(page.ghost()).toBe('tergarden');
  await keyboard('{Tab}');
  expect(page.tab.textContent).toBe('We meet in the Wintergarden. The Wintergarden');
});

test('a page in another language is finished with its own words alone', async () => {
  const page = withEnglish(openAskedPage('<p>Am Becken.^</p>', says(''), false));
  await keyboard(
    ' Wir trafen uns am alten Pier und gingen dann zusammen zum Hafen, wo die Boote im Wasser lagen und auf uns warteten.',
  );
  await keyboard(' Bec');
  expect(page.ghost()).toBe('ken');
  await keyboard('ken beco');
  expect(page.ghost()).toBeNull();
});

const P = (text: string) => `<p>${text}</p>`;
const LONG = 'a'.repeat(200);

test.each<[string, string, string]>([
  ['the last four whole', `${P('0')}${P('1')}${P('2')}${P('3')}${P('4')}<p>x^</p>`, '1\n\n2\n\n3\n\n4\n\nx'],
  [
    'their section shortened',
    `<h2>H</h2>${P(LONG)}${P('1')}${P('2')}${P('3')}${P('4')}<p>x^</p>`,
    `## H\n\n${'a'.repeat(160)}…\n\n1\n\n2\n\n3\n\n4\n\nx`,
  ],
  [
    'no heading above a near one',
    `<h1>A</h1>${P('1')}<h2>B</h2>${P('2')}${P('3')}${P('4')}<p>x^</p>`,
    '## B\n\n2\n\n3\n\n4\n\nx',
  ],
  ['an item in its list', '<ol><li>one</li><li>tw^</li></ol>', '1. one\n2. tw'],
  ['a heading with its mark', '<p>1</p><h2>Tw^</h2>', '1\n\n## Tw'],
  ['marks of finished words', '<p><b>Note</b>: ^</p>', '**Note**: '],
  ['a cell', '<table><tr><th>Name</th></tr><tr><td>Ad^</td></tr></table>', 'Name\nAd'],
])('before the caret, an ask shows %s', (_, inner, before) => {
  const page = openAskedPage(inner);
  expect(beforeFor(here(page.partner)!)).toBe(before);
});

test('twelve blocks are kept ahead, and typing ends what is still being asked', async () => {
  const page = openAskedPage('<p>It rains.^</p>', () => new Promise(() => {}));
  const { ahead } = page.partner.state;
  const spot = here(page.partner)!;
  const ctx = { id: 'c', page: '', headingEl: null, blockEl: null, at: 0 };
  for (let n = 0; n < 13; n++) askAhead(page.partner, spot, ctx, `next ${n}`, []);
  expect(ahead.size).toBe(12);
  expect([...ahead.keys()][0]).toContain('next 1|');
  await keyboard('x');
  expect(ahead.size).toBe(0);
});

test('what was told of the page serves nearby, and as long as its block is there', () => {
  const page = openAskedPage(`${P('a')}${P('b'.repeat(CTX_REACH_CHARS))}${P('c')}${P('d')}`);
  const entries = entriesOf(page.tab);
  const [a, , c] = entries.map(({ el }) => el);
  expect([a, c, document.createElement('p'), null].map((el) => withinReach({ entries, idx: 3 }, el!))).toEqual([
    ...[false, true, true, true],
  ]);
});

test.each<[string, string, boolean]>([
  ['p', 'What we sell', true],
  ['p', 'What we sell:', false],
  ['p', 'one two three four five six seven eight nine ten eleven twelve thirteen', false],
  ['h2', 'What we sell:', true],
  ['h2', 'What we sell and', false],
])('boxes can follow on a slide: %s "%s"', (tag, before, canFollow) => {
  document.body.innerHTML = `<section data-lumivex-slide><div data-lumivex-box style="top: 10%"><${tag}></${tag}></div></section>`;
  const block = document.querySelector<HTMLElement>(tag)!;
  const { partner } = openAskedPage('<p>^</p>');
  const spot = { ...here(partner)!, surface: 'deck' as const, block, before, after: ' ' };
  expect(canBoxesFollow(spot)).toBe(canFollow);
  expect(canBoxesFollow({ ...spot, surface: 'doc' })).toBe(false);
});

test('an offer ends once, and only an undo right behind it takes it back', () => {
  const { partner } = openAskedPage('<p>a^</p>');
  const told: string[] = [];
  const recorder = createRecorder(partner, ({ action, kind, shown }) =>
    told.push([action, kind ?? shown].filter((word) => word !== undefined).join(' ')),
  );
  const offer = recorder.offer({ gapAsk: true }, 'doc', Date.now());
  recorder.settle(offer, 'accepted_word', { chars: 4 });
  recorder.undo();
  recorder.settle(offer, 'accepted', { chars: 9 });
  recorder.settleOtherwise(offer, true);
  recorder.disarmUndo();
  recorder.undo();
  recorder.localShown();
  dispatchEvent(new Event('pagehide'));
  expect(told).toEqual(['shown gap', 'accepted_word gap', 'undone gap', 'accepted gap', 'local_tally 1']);
});
