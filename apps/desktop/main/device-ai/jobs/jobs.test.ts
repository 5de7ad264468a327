/*
 * Tests how jobs run on a session, how answers of different shapes are read, how a chat is fitted
 * into its room, and how tool arguments are formed. The job tests use a manager that does nothing
 * by itself: it keeps the event handlers of each job it accepts, and the test calls them to send
 * tokens, tool calls and the end. A job therefore has to be started before its handlers can be
 * used, and it stays open until `done` or `cancel` is called.
 */
import { expect, test } from 'vitest';
import { conversationText, fitConversation, translateRuns } from '../chat/conversation.ts';
import { serverToolInput } from '../chat/tool-input.ts';
import type { JobDone, JobEvents, PooledSession, Rejection, ToolResult } from '../sessions/session-types.ts';
import { answerShape, textFirstAsObject } from './answer-shape.ts';
import { runJob, runToolJob } from './run-job.ts';

const DONE: JobDone = {
  status: 'ok',
  usage: { readTokens: 0, cachedTokens: 0, writeTokens: 0, totalMs: 0 },
  staleStable: false,
};
/**
 * The revisions are the same as those in `newSession`.
 */
const options = { rev: { stable: 1, window: 1 }, task: '', maxTokens: 1 };
const newSession = (): PooledSession => ({
  id: 's',
  stable: { rev: 1 },
  window: { rev: 1 },
  busy: false,
  claimedAt: 1,
});

/**
 * Gives out the listed refusals first, one for each call, and accepts after that. `cancel` ends
 * the job at once by calling its `done`.
 */
function scriptedManager(refusals: Rejection[] = []) {
  const jobs: JobEvents[] = [];
  const results: ToolResult[] = [];
  return {
    jobs,
    results,
    generate(_: string, __: unknown, events: JobEvents) {
      // `push` returns the new length, so the first job is "job 0"; `cancel` reads its place in
      // `jobs` back from that id.
      return refusals.shift() ?? `job ${jobs.push(events) - 1}`;
    },
    cancel(id: string) {
      jobs[Number(id.split(' ')[1])]!.done({ ...DONE, status: 'cancelled' });
    },
    toolResult: (_: string, __: string, result: ToolResult) => void results.push(result),
  };
}

test('a job takes a busy session over from one of its own, and ends with its caller', async () => {
  const manager = scriptedManager();
  const session = newSession();
  const first = runJob(manager, session, options);
  // Checked before anything is awaited: the session has to be taken within the call itself, and
  // its claim removed.
  expect(session).toMatchObject({ busy: true, claimedAt: undefined });
  // Refused once as busy and then accepted, so the second job only comes about if `runJob` tries
  // again. The refusal leaves no entry in `jobs`, which makes the second job number 1.
  const refusing = { ...manager, generate: scriptedOnce({ rejected: 'busy' }, manager.generate) };
  const words: string[] = [];
  const second = runJob(refusing, session, options, (text, cancel) => {
    words.push(text);
    cancel();
  });
  // The test never cancels the first job itself; it ends because the second one wants its session.
  expect(await first).toMatchObject({ status: 'cancelled' });
  manager.jobs[1]!.token('a');
  // Comes after the callback has cancelled, so it must not reach `words`.
  manager.jobs[1]!.token('late');
  expect(await second).toMatchObject({ status: 'cancelled' });
  expect([words, session.busy]).toEqual([['a'], false]);
  expect(await runJob(manager, session, options, undefined, AbortSignal.abort())).toMatchObject({
    status: 'cancelled',
  });
  expect(await runJob(scriptedManager([{ rejected: 'too_large' }]), session, options)).toEqual({
    rejected: 'too_large',
  });
});

function scriptedOnce<T extends (...args: never[]) => unknown>(answer: Rejection, then: T): T {
  let hasAnswered = false;
  return ((...args: never[]) => {
    if (hasAnswered) return then(...args);
    hasAnswered = true;
    return answer;
  }) as T;
}

test('a tool that fails is told to the model', async () => {
  const manager = scriptedManager();
  const ended = runToolJob(manager, newSession(), options, {
    onToken() {},
    async onToolCall({ name }) {
      // Just the message "aborted" is told to the model as "cancelled"; another error becomes
      // "tool_failed", without its own text.
      if (name === 'stop') throw new Error('aborted');
      if (name === 'break') throw new Error('x');
      return { content: name };
    },
  });
  for (const name of ['find', 'stop', 'break']) manager.jobs[0]!.toolCall({ callId: name, name, args: {} });
  // The handlers are asynchronous, so their results have to be waited for before they are
  // compared.
  await expect.poll(() => manager.results).toHaveLength(3);
  expect(manager.results).toEqual([
    { content: 'find' },
    { ok: false, error: 'cancelled' },
    { ok: false, error: 'tool_failed' },
  ]);
  manager.jobs[0]!.done(DONE);
  expect(await ended).toEqual(DONE);
});

// The bodies stay as raw JSON text: a backslash and an "n", not a line break. While no form has
// been written, the beginning of the text decides it; in the last case the named form counts, and
// the escaped quote doesn't end the text.
test.each([
  ['{"text":"Hel', 'text', 'Hel'],
  ['{ "text" : "\\nHel', 'blocks', '\\nHel'],
  ['{"text":"::', 'special', '::'],
  ['{"text":"a\\"b","form":"rewrite"}', 'rewrite', 'a\\"b"'],
])('a text-first answer %s is read as it comes', (answer, form, body) => {
  expect(textFirstAsObject(answer)).toBe(`{"form":"${form}","text":"${body}`);
});

test('an answer can be asked for in four shapes', () => {
  const schema = { type: 'object', properties: { form: { enum: ['text', 'none'] }, text: { type: 'string' } } };
  expect(answerShape(schema, 'keyed')!.asObject('{"none":"x"}')).toBe('{"form":"none","text":"x"');
  expect(answerShape(schema, 'pair')!.asObject('["text","x')).toBe('{"form":"text","text":"x');
  // Without a form to choose from, just "object" works, as it passes the schema on without looking
  // for forms.
  const empty = { properties: { form: { enum: [] }, text: {} } };
  expect(['object', 'text-first', 'keyed', 'pair'].map((name) => Boolean(answerShape(empty, name)))).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect(textFirstAsObject('{"form":"a"}')).toBe('');
});

test('the newest messages of a chat have room first', async () => {
  // One character counts as one token, so the room can be worked out from text lengths.
  const count = async (text: string) => text.length;
  const say = (content: string, role = 'user') => ({ role, content });
  const history = [say('old'), say('mid', 'assistant'), say(' '), say('new'), say('last')];
  const one = conversationText([say('new')], false).length;
  const fitted = await fitConversation(history, 30 + 2 * one, count, 'a deck');
  expect(fitted).toMatchObject({
    dropped: expect.any(Number),
    task: 'The person asks for a deck to be made.\n<message>\nlast\n</message>',
  });
  // "last" becomes the task and the blank message counts nowhere. Of the other three, "new" is
  // kept, while "old" and "mid" are dropped.
  const plain = await fitConversation(history, 29 + one, count);
  expect(plain).toMatchObject({ kept: 1, dropped: 2 });
  expect(plain.window).toBe(
    '<conversation>\n(earlier messages left out)\n<person>\nnew\n</person>\n</conversation>\n',
  );
  // A message too long for the room is cut to 200 characters; the other 21 are its two tags and
  // their line breaks.
  expect((await fitConversation([say('x'.repeat(5000))], 100, count)).task).toHaveLength(200 + 21);
  // With room for 10, 4 + 4 = 8 go together and a third 4 would make 12, so it starts a new run.
  // The 15 is too long by itself and still gets a run of its own.
  expect(
    translateRuns(
      [4, 4, 4, 15].map((length) => ({ html: 'x'.repeat(length) })),
      10,
    ).map((run) => run.length),
  ).toEqual([2, 1, 1]);
});

test('tool arguments get their form', () => {
  expect(serverToolInput('make', { title: ' A ', empty: ' ', into_path: ' notes ', into_kind: 'x' })).toEqual({
    title: 'A',
    into: 'notes',
  });
  // Lists written as one text are taken apart, and names lose their quotes and outer spaces. The
  // limit of 2.5 is left out, and the filter value "5" stays a text.
  expect(
    serverToolInput('query_data', {
      datasetId: 'd',
      groupBy: 'Town, "Month"',
      aggregations: 'SUM(Price), count, average of Age',
      limit: 2.5,
      filters: 'Price >= 5; Town in north, south',
      order: 'DESC',
      sort: ' Price ',
    }),
  ).toEqual({
    datasetId: 'd',
    groupBy: ['Town', 'Month'],
    sort: 'Price',
    order: 'desc',
    aggregations: [{ mode: 'sum', field: 'Price' }, { mode: 'count' }, { mode: 'average', field: 'Age' }],
    filters: [
      { field: 'Price', op: '>=', value: '5' },
      { field: 'Town', op: 'in', value: ['north', 'south'] },
    ],
  });
});
