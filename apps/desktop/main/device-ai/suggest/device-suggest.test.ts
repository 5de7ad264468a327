/*
 * Runs the suggestions from request to final event against a test model that gives prepared
 * answers in order. Most tests go through `suggester`, which first makes a context and then
 * collects the events of each ask. Some put a wrapper around a function of the model's tools, to
 * see which grammar, session or window text was used. The rest call the helpers for contexts,
 * finishing and routes directly, without any answers from a model.
 */
import { expect, test } from 'vitest';
import type { WriterInput } from '../../page-writing/writer/writer-input.ts';
import { testModel } from '../tasks/test-model.ts';
import { CTX_TTL_MS, MAX_CONTEXTS, type SuggestContext, SuggestContexts } from './contexts.ts';
import { DeviceSuggest, suggestRoutes } from './device-suggest.ts';
import { afterTypedWord, finalOf, type SuggestionFacts, underHeading } from './finish-suggestion.ts';

/**
 * The signal is never aborted, so no test here ends by cancelling. The owner has to be the same in
 * the context and in the ask, or the context isn't found.
 */
const asked = { owner: 1, signal: new AbortController().signal };
const page = {
  pagePath: 'w/f/Ferry.html',
  kind: 'doc',
  title: 'Ferry',
  block: 'At nine',
  heading: '',
  prev: '',
};
const TOO_LARGE = { rejected: 'too_large' } as const;

/**
 * The answers are used up in order, one for each time the model is asked, so a test has to list
 * those of the form and of refused tries as well.
 */
async function suggester(...answers: Parameters<typeof testModel>[0]) {
  const model = testModel(answers);
  const suggest = new DeviceSuggest(model.tools);
  const contextId = await suggest.context(page, asked);
  // `body` is spread last, so a test can replace the context's id, as the case of the unknown page
  // does with "x".
  const ask = async (body: object) => {
    const events: Record<string, unknown>[] = [];
    // Copied as it arrives, so a later change to the same object can't alter what was recorded.
    await suggest.stream({ contextId, ...body }, (event) => events.push({ ...event }), asked);
    return events;
  };
  return { ...model, suggest, contextId, ask };
}

test('a sentence is finished at the caret, in its form first', async () => {
  // The first answer chooses the form. The second continues a JSON string that is already open,
  // which is why it ends in a quote and a brace. Its leading space goes, as the text before the
  // caret ends in one.
  const { ask, stables } = await suggester('text', ' the ferry leaves from the pier."}');
  expect(await ask({ before: 'Every day at nine, ' })).toEqual([
    { done: true, suggestion: 'the ferry leaves from the pier.', mode: 'sentence' },
  ]);
  expect(stables.at(-1)).toContain('old pier');
});

// The model has to write "harb" again, as the grammar demands, and goes on with "our is open".
// What is suggested is just the part that isn't on the page yet.
test('a word that somebody has begun is finished as it stands', async () => {
  const { ask, tools } = await suggester('text', 'harbour is open"}');
  const grammars: (string | undefined)[] = [];
  const { generate } = tools.manager;
  tools.manager.generate = (id, options, events) => {
    grammars.push(options.grammar);
    return generate(id, options, events);
  };
  expect(await ask({ before: 'We saw the harb' })).toEqual([
    { done: true, suggestion: 'our is open', mode: 'word' },
  ]);
  // The second call is the one that writes; the first has chosen the form. The m flag lets the
  // rule stand on any line of the grammar.
  expect(grammars[1]).toMatch(/^root ::= "harb" /m);
});

// Each row has a name, the body of the ask, the model's answers and the fields that the last event
// must have. Rows without answers must end before the model is needed. Three refusals for size, or
// two for a busy model, use up the tries and give "error". A text that was cut off loses its torn
// end: "and the har" becomes "and the", and of two boxes the unfinished second one goes.
test.each<[string, object, Parameters<typeof testModel>[0], object]>([
  ['an unknown page', { contextId: 'x' }, [], { reason: 'expired' }],
  ['nothing written yet', { before: ' ' }, [], { reason: 'empty', mode: 'sentence' }],
  [
    'a page that stays too long',
    { before: 'So it ends. ' },
    [TOO_LARGE, TOO_LARGE, TOO_LARGE],
    { reason: 'error' },
  ],
  [
    'a busy model',
    { before: 'So it ends. ' },
    [{ rejected: 'busy' }, { rejected: 'busy' }],
    { reason: 'error' },
  ],
  [
    'a text that was too long, without the torn word',
    { before: 'Every day at nine, ' },
    ['text', { cut: ' the ferry leaves from the pier and the har' }],
    { suggestion: 'the ferry leaves from the pier and the' },
  ],
  [
    'boxes that were too long, without the last',
    { before: '', boxes: { refs: ['fact', 'date'], slide: 'x', patterns: 'y' } },
    [{ cut: 'fact ===\nOpen all year\n=== BOX like=date ===\nFrom nine to' }],
    { suggestion: '=== BOX like=fact ===\nOpen all year', mode: 'boxes' },
  ],
  [
    'an element that was asked for',
    { before: '', instruction: 'a chart of visitors' },
    ['{"kind":"chart","shows":"visitors by month"}'],
    { suggestion: '::: chart visitors by month', block: true, mode: 'block' },
  ],
  [
    'a line said anew',
    { before: 'It is late', instruction: 'friendlier' },
    ['{"kind":"text","shows":""}', 'rewrite', 'Already this late!"}'],
    { suggestion: 'Already this late!', rewrite: true },
  ],
  [
    'boxes of a slide',
    { before: '', boxes: { refs: ['fact'], slide: 'x', patterns: 'y' } },
    ['fact ===\nOpen all year'],
    { suggestion: '=== BOX like=fact ===\nOpen all year', mode: 'boxes' },
  ],
  [
    'the rest of a description',
    { before: '', element: { kind: 'chart', typed: 'visitors ' } },
    [' by month\nmore'],
    { suggestion: 'by month', mode: 'element' },
  ],
])('%s', async (_, body, answers, event) => {
  const { ask } = await suggester(...answers);
  // Just the last event is compared, so a case may send others before it.
  expect((await ask(body)).at(-1)).toMatchObject({ done: true, ...event });
});

// The first try is refused at the form, the second after its form, and the third succeeds. The
// counter goes up at `get` and down at `unclaim`, so a session that isn't given back before the
// next try would bring `most` to 2.
test('a session that refused a page is free for the next, shorter try', async () => {
  const { ask, tools } = await suggester(TOO_LARGE, 'text', TOO_LARGE, 'text', 'Boats leave at nine."}');
  let claimed = 0;
  let most = 0;
  const { get, unclaim } = tools.pool;
  tools.pool.get = (asking) => {
    most = Math.max(most, ++claimed);
    return get(asking);
  };
  tools.pool.unclaim = (session) => {
    claimed--;
    unclaim(session);
  };
  // The list has to have exactly one event, so the refused tries mustn't show to the person who
  // writes.
  expect(await ask({ before: 'So it ends. ' })).toMatchObject([{ suggestion: 'Boats leave at nine.' }]);
  expect(most).toBe(1);
});

// Two accepted charts are reported, and the next ask must carry them as a habit. In between, three
// reports have to be turned down: an unknown outcome, a section that isn't an id like "s1", and a
// window that doesn't own the context.
test('what a person takes is remembered for the next ask, on this computer', async () => {
  const { suggest, contextId, ask, tools } = await suggester('none', '"}');
  const report = { contextId, kind: 'chart', outcome: 'accepted', section: 's1' };
  for (let n = 0; n < 2; n++) expect(await suggest.outcome(report, asked)).toEqual({ ok: true });
  expect(await suggest.outcome({ ...report, outcome: 'liked' }, asked)).toEqual({ ok: false });
  expect(await suggest.outcome({ ...report, section: 'Boats' }, asked)).toEqual({ ok: false });
  expect(await suggest.outcome(report, { ...asked, owner: 2 })).toEqual({ ok: false });
  const windows: string[] = [];
  const { set } = tools.pool;
  // Passes each call on and notes what goes into the "window" segment, where the habits are
  // expected.
  tools.pool.set = (session, seg, text) => {
    if (seg === 'window') windows.push(text);
    return set(session, seg, text);
  };
  await ask({ before: 'It ends here. ' });
  expect(windows[0]).toContain('<habits>takes: chart</habits>');
});

test('contexts run out, the oldest first', () => {
  let now = 0;
  const contexts = new SuggestContexts(() => now);
  const context = { owner: 1 } as SuggestContext;
  // Keeps one more than there is room for, so "c0" has to go while "c1" stays. The clock stands
  // still here, so age plays no part in it.
  for (let n = 0; n <= MAX_CONTEXTS; n++) contexts.keep(context, `c${n}`);
  expect([contexts.get('c0', 1), contexts.get('c1', 1)]).toEqual([undefined, context]);
  expect(contexts.get('c1', 2)).toBeUndefined();
  // A context still counts at exactly its time limit, so it takes one millisecond more.
  now = CTX_TTL_MS + 1;
  expect(contexts.get('c1', 1)).toBeUndefined();
});

test('an answer that came too late keeps its whole sentences', () => {
  const input = {
    before: 'So. ',
    after: '',
    next: '',
    mode: 'sentence',
    declined: [],
  } as unknown as WriterInput;
  const facts: SuggestionFacts = { input, words: '', opened: '', json: true, text0: '', datasets: [] };
  const read = { form: 'text', text: 'The boats leave at nine. Then th', done: false } as const;
  // `cut` stands for an answer that was stopped midway. The sentence that ends in a full stop is
  // kept and "Then th" is dropped; with a failed job and no text at all, the reason is "error".
  const job = { cut: true, failed: false, raw: 'x' };
  expect(finalOf(read, facts, job)).toMatchObject({ suggestion: 'The boats leave at nine.' });
  expect(finalOf({ ...read, text: '' }, facts, { cut: false, failed: true, raw: '' })).toMatchObject({
    reason: 'error',
  });
  // The model may repeat the begun word or go on from it. "Harbour is" loses the typed "harb",
  // whatever its capitals, and "our is" stays as it is.
  expect([afterTypedWord('Harbour is', 'the harb'), afterTypedWord('our is', 'the harb')]).toEqual([
    'our is',
    'our is',
  ]);
  // After a line that begins as a heading, the text starts on a new line. The same words without
  // the marks keep their space.
  expect([underHeading(' Boats.', '## The pier: '), underHeading(' Boats.', 'The pier: ')]).toEqual([
    ...['\nBoats.', ' Boats.'],
  ]);
});

test('what is known of somebody’s pages goes with them', async () => {
  const { tools } = testModel([]);
  // Does nothing until suggestRoutes hands over its own function for forgetting. If it never did,
  // the last report would still be accepted and the test would fail.
  let leave = () => {};
  const routes = suggestRoutes({ ...tools, onPersonLeft: (forget) => void (leave = forget) });
  const call = { ...asked, chunk() {} };
  const { body } = await routes['/ai/doc-autocomplete/context']!(page, call);
  const outcome = {
    contextId: JSON.parse(body!).contextId,
    kind: 'chart',
    outcome: 'accepted',
    section: 's1',
  };
  // Sends the very same report each time, so the different answers before and after leaving can
  // come from nothing but the forgotten context.
  const tell = async () => JSON.parse((await routes['/ai/doc-autocomplete/outcome']!(outcome, call)).body!);
  const before = await tell();
  leave();
  expect([before.ok, (await tell()).ok]).toEqual([true, false]);
});
