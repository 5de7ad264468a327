/*
 * Runs the session manager, and the pieces it is built from, against a scripted engine that
 * answers by rule and records each request in `asked`. Most tests call `start` for an engine and a
 * manager, open a session, set its texts, and then use `ask`, which collects one answer as a
 * promise. They judge the result by the answer's text and by what the last requests carried, such
 * as the prompt, the slot and the count of cached tokens. The last tests need no engine: they
 * check the snapshot key, the lane and the pool by themselves, the pool with a clock set by hand.
 * A folder made anew for each test is shared by all engines started in it, which lets one test
 * play two runs.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type ScriptedEngineOptions, startScriptedEngine } from '../engine/test-engine.ts';
import { createScheduler } from '../scheduling/scheduler.ts';
import { Lane } from './lane.ts';
import { clearPrefixSlotCopies, prefixStore, snapshotKey } from './prefix-store.ts';
import { SessionManager, type SessionManagerOptions } from './session-manager.ts';
import { sessionPool } from './session-pool.ts';
import type { GenerateOptions, JobDone, SessionPriority, SessionRole, ToolCall } from './session-types.ts';

let folder: string;
const ends: (() => unknown)[] = [];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-sessions-'));
});
// The ends run in reverse, so what was started last stops first. `splice(0)` also empties the
// list, or the next test would stop the same things again. The folder goes last, when nothing uses
// it any more.
afterEach(async () => {
  for (const end of ends.splice(0).reverse()) await end();
  rmSync(folder, { recursive: true });
});

const quiet = { info() {}, warn() {}, debug() {}, isLevelEnabled: () => false };

async function start(engine: ScriptedEngineOptions = {}, options: Partial<SessionManagerOptions> = {}) {
  const { client, asked, stop } = await startScriptedEngine({ slotFolder: folder, ...engine });
  // Does nothing until the manager registers its listener through `onExit`. `exit` below looks the
  // variable up when it is called, so it reaches that listener. The scripted engine itself keeps
  // running; the manager is merely told that it ended.
  let hearExit = (_code?: number) => {};
  const manager = new SessionManager({
    client: {
      ...client,
      onExit: (hear) => {
        hearExit = hear;
        return () => {};
      },
    },
    // Long on purpose: twenty repeats make a prefix whose reuse stands out clearly in the cached
    // counts, such as the limit of 20 in the test with two runs.
    rolePrefix: (role, variant) => ({ system: `You ${variant ?? role}. ${'Be brief. '.repeat(20)}` }),
    log: quiet,
    pollMs: 2,
    ...options,
  });
  // Taken in reverse by `afterEach`: the manager is disposed before its engine stops.
  ends.push(stop, () => manager.dispose());
  const open = async (role: SessionRole = 'edit', priority: SessionPriority = 'fg') => {
    const id = await manager.open({ role, priority, workspaceId: '', docId: '' });
    if (typeof id !== 'string') throw new Error(id.rejected);
    return id;
  };
  return { manager, asked, open, exit: (code?: number) => hearExit(code) };
}

type Manager = Awaited<ReturnType<typeof start>>['manager'];

/**
 * The default revisions are 0 and 0, which fit a session whose texts were never set. After a
 * `setContext` the caller must pass the new revision, or the job is refused. `job` is then the
 * refusal instead of an id, and `ended` stays open, so don't await it.
 */
function ask(
  manager: Manager,
  session: string,
  options: Partial<GenerateOptions> = {},
  onCall?: (call: ToolCall, job: string) => void,
) {
  const { promise, resolve } = Promise.withResolvers<JobDone & { text: string }>();
  let text = '';
  const wanted = { rev: { stable: 0, window: 0 }, task: 'Go on.', maxTokens: 200, ...options };
  const job = manager.generate(session, wanted, {
    token: (more) => {
      text += more;
    },
    // Leaves a mark instead of clearing the text, so a test can see where the retraction came.
    retract: () => {
      text += '!';
    },
    // `job` has its value once `generate` has returned, so this relies on tool calls coming later
    // than that.
    toolCall: (call) => onCall?.(call, job as string),
    done: (done) => resolve({ ...done, text }),
  });
  return { job, ended: promise };
}

test('an answer reads only what is new, and only the texts that were set count', async () => {
  const { manager, asked, open } = await start({ answer: ({ prompt }) => prompt.split('user\n')[1] });
  const session = await open('suggest');
  manager.setContext(session, { seg: 'stable', text: 'A long document. '.repeat(50), rev: 1 });
  manager.setContext(session, { seg: 'window', text: 'Here', rev: 3 });
  // Revision 2 comes after 3 and must be ignored. The answer below, which echoes the prompt, still
  // holds "Here".
  manager.setContext(session, { seg: 'window', text: 'Old', rev: 2 });
  const rev = { stable: 1, window: 3 };
  expect(
    manager.generate(session, { rev: { ...rev, window: 2 }, task: '', maxTokens: 1 }, {} as never),
  ).toEqual({ rejected: 'stale_rev' });
  const first = ask(manager, session, { rev, maxTokens: 600 });
  expect(ask(manager, session, { rev }).job).toEqual({ rejected: 'busy' });
  expect(await first.ended).toMatchObject({
    status: 'ok',
    text: expect.stringMatching(/^A long .+ HereGo on\.\n/),
  });
  manager.setContext(session, { seg: 'window', text: 'There', rev: 4 });
  const { usage, cut } = await ask(manager, session, { rev: { stable: 1, window: 4 }, maxTokens: 5 }).ended;
  expect(cut).toBe(true);
  // The window text, the task and the closing marks are all that is new, while the long stable
  // text counts as cached.
  expect(usage.readTokens).toBeLessThan(20);
  expect(usage.cachedTokens).toBeGreaterThan(200);
  expect(asked.at(-1)?.prompt).toMatch(/ThereGo on\.<\|im_end\|>\n<\|im_start\|>assistant\n$/);
  const tooLong = ask(manager, session, { rev: { stable: 1, window: 4 }, task: 'x'.repeat(140_000) });
  expect(tooLong.job).toEqual({ rejected: 'too_large' });
  expect(() => ask(manager, 'other')).toThrow('unknown session');
});

test('what nobody waits for is read in pieces; what is too long isn’t read at all', async () => {
  const scheduler = {
    ...createScheduler({ readRate0: 1000, now: Date.now }),
    // At most 100 tokens a time, so the 600 words of the window need more than ten requests.
    nextChunk: ({ remaining }: { remaining: number }) => Math.min(remaining, 100),
  };
  const { manager, open, asked } = await start({ ctxPerSlot: 2000 }, { scheduler });
  const session = await open('classify', 'bg');
  manager.setContext(session, { seg: 'window', text: 'word '.repeat(600), rev: 1 });
  const rev = { stable: 0, window: 1 };
  expect(await ask(manager, session, { rev }).ended).toMatchObject({ status: 'ok' });
  expect(asked.length).toBeGreaterThan(10);
  expect(asked.at(-1)?.cached).toBeGreaterThan(1000);
  const count = asked.length;
  const task = 'x'.repeat(3000);
  // Here the refusal comes through `done`, not as the return value of `generate`. The unchanged
  // count below shows that no request was sent for it.
  expect(await ask(manager, session, { rev, task }).ended).toMatchObject({ error: 'too_large' });
  expect(asked).toHaveLength(count);
});

test('an answer that was begun is gone on with in its form', async () => {
  const { manager, asked, open } = await start();
  const schema = {
    type: 'object',
    properties: { form: { type: 'string', enum: ['text'] }, text: { type: 'string', maxLength: 4 } },
    required: ['form', 'text'],
  };
  const prefill = '{"form":"text","text":"';
  const { text } = await ask(manager, await open(), { schema, prefill }).ended;
  // The prefill isn't part of the streamed text, so the two must be joined to give whole JSON.
  expect(JSON.parse(prefill + text)).toMatchObject({ form: 'text' });
  expect(asked.at(-1)?.prompt.endsWith(`assistant\n${prefill}`)).toBe(true);
});

const tools = [{ name: 'find', description: '', parameters: { properties: { name: { type: 'string' } } } }];
const CALL = '<tool_call>\n<function=find>\n<parameter=name>\nplan\n</parameter>\n</function>\n</tool_call>';

test('a tool’s result is told to the model, which then goes on', async () => {
  const { manager, open, asked } = await start({
    answer: ({ prompt }) => (prompt.includes('tool\nIn June') ? 'It is in June.' : `I look. ${CALL}`),
  });
  const { ended } = ask(manager, await open('chat'), { tools }, ({ callId, args }, job) => {
    expect([callId, args]).toEqual([`call_1_${job.slice(0, 8)}`, { name: 'plan' }]);
    // A result for an unknown call id must change nothing. The job goes on with the next line's
    // result, which the script looks for in the prompt.
    manager.toolResult(job, 'other', { content: 'no' });
    manager.toolResult(job, callId, { content: 'In June' });
  });
  expect(await ended).toMatchObject({ status: 'ok', text: 'I look. It is in June.' });
  expect(asked.at(-1)?.cached).toBeGreaterThan(50);
});

test('long files that a tool reads are cut to the room that there is, and the reply still has some', async () => {
  let reads = 0;
  // The script calls the tool while `reads` is below 4, so four results of 12,000 characters come
  // in. The last prompt shows three cut marks.
  const { manager, open, asked } = await start({ answer: () => (reads < 4 ? CALL : 'In June.') });
  const { ended } = ask(manager, await open('chat'), { tools }, ({ callId }, job) => {
    reads++;
    manager.toolResult(job, callId, { content: '漢'.repeat(12_000) });
  });
  expect(await ended).toMatchObject({ status: 'ok', text: 'In June.' });
  expect(asked.at(-1)!.prompt.match(/\(Cut here/g)).toHaveLength(3);
});

test('a tool that never answers, and a model that never stops calling', async () => {
  const { manager, open, asked } = await start({ answer: () => CALL }, { toolTimeoutMs: 5, maxToolCalls: 2 });
  const calls: string[] = [];
  // The callback notes the call and gives no result, so each one runs into the 5 ms limit. The
  // model is told of the timeout and calls again, until the limit of two calls ends the job.
  const { ended } = ask(manager, await open('chat'), { tools }, ({ callId }) => calls.push(callId));
  expect(await ended).toMatchObject({ status: 'error', error: 'tool_limit' });
  expect(calls).toHaveLength(2);
  expect(asked.at(-1)?.prompt).toContain('tool\n{"error":"timeout"}');
});

test('thoughts that were taken for an answer are taken back', async () => {
  const { manager, open } = await start({ answer: () => 'Let me see</think>Yes.' });
  expect((await ask(manager, await open()).ended).text).toMatch(/^Let me see!Yes\.$/);
});

test('what was said is cancelled at once, and the next answer works', async () => {
  const slow = { text: 'word '.repeat(500), msPerToken: 5 };
  const { manager, open } = await start({ answer: ({ prompt }) => (prompt.includes('Short') ? 'Yes' : slow) });
  const session = await open();
  const { job, ended } = ask(manager, session);
  // Cancelling must hit a job that runs, not one still on its way.
  await vi.waitFor(() => expect(manager.runningJobs()).toBe(1));
  manager.cancel(job as string);
  expect((await ended).status).toBe('cancelled');
  expect(await ask(manager, session, { task: 'Short' }).ended).toMatchObject({ status: 'ok', text: 'Yes' });
  const last = ask(manager, session);
  manager.close(session);
  // Closing a second time must do no harm.
  manager.close(session);
  expect((await last.ended).status).toBe('cancelled');
  expect(await open()).toBeTypeOf('string');
});

test('the longest idle session makes room, keeps its texts, and comes back', async () => {
  const { manager, open, asked } = await start({ slots: 1 });
  const first = await open('suggest');
  manager.setContext(first, { seg: 'stable', text: 'First document.', rev: 1 });
  await open('chat');
  // The only slot went to the chat session. `first` has to get one back and send its stable text
  // again, without a new `setContext`.
  expect(await ask(manager, first, { rev: { stable: 1, window: 0 } }).ended).toMatchObject({ status: 'ok' });
  expect(asked.at(-1)?.prompt).toContain('First document.Go on.');
  const busy = await start(
    { slots: 1, answer: () => ({ text: 'x'.repeat(900), msPerToken: 20 }) },
    { queueTimeoutMs: 20 },
  );
  ask(busy.manager, await busy.open());
  expect(await busy.manager.open({ role: 'edit', priority: 'fg', workspaceId: '', docId: '' })).toEqual({
    rejected: 'busy',
  });
});

test('an engine that ends fails the answers it was writing; those that wait come after it is back', async () => {
  const { manager, open, exit } = await start({
    answer: ({ prompt }) => (prompt.includes('Long') ? { text: 'x'.repeat(900), msPerToken: 5 } : 'Yes'),
  });
  const [writing, waiting] = [await open(), await open()];
  let hasBegun = false;
  const { promise, resolve } = Promise.withResolvers<JobDone>();
  const options = { rev: { stable: 0, window: 0 }, task: 'Long', maxTokens: 300 };
  manager.generate(writing, options, {
    token: () => {
      hasBegun = true;
    },
    toolCall() {},
    done: resolve,
  });
  // Waits for the first token, so the exit falls in the middle of an answer. The job in the other
  // session has written nothing yet and may still succeed.
  await vi.waitFor(() => expect(hasBegun).toBe(true));
  const next = ask(manager, waiting);
  exit();
  expect(await promise).toMatchObject({ status: 'error', error: 'engine_restart' });
  expect(await next.ended).toMatchObject({ status: 'ok', text: 'Yes' });
});

test('a fork goes on from a copy', async () => {
  const { manager, open, asked } = await start();
  const source = await open('suggest');
  manager.setContext(source, { seg: 'stable', text: 'A document. '.repeat(50), rev: 1 });
  const rev = { stable: 1, window: 0 };
  await ask(manager, source, { rev }).ended;
  const fork = await manager.fork(source);
  await ask(manager, fork as string, { rev }).ended;
  expect(asked.at(-1)?.slot).not.toBe(asked[0]?.slot);
  expect(asked.at(-1)?.cached).toBeGreaterThan(200);
});

test('what was read of a role’s prompt serves other sessions, and the next run', async () => {
  const files = () =>
    prefixStore({
      folder: join(folder, 'kept'),
      slotFolder: folder,
      routingVersion: 1,
      // `engineInfo` is declared further down. That works because `files` is first called after it
      // has its value.
      info: () => engineInfo,
    });
  const engineInfo = (
    await startScriptedEngine().then(async ({ client, stop }) => {
      await stop();
      return client;
    })
  ).info;
  const read = async () => {
    const { manager, open, asked } = await start({}, { prefixFiles: files() });
    await ask(manager, await open()).ended;
    await ask(manager, await open()).ended;
    // A request with fewer than 20 cached tokens had to read the role's prompt itself. In the
    // first run that is one of two, in the second none.
    return asked.filter(({ cached }) => cached < 20).length;
  };
  expect(await read()).toBe(1);
  writeFileSync(join(folder, 'fork-1.bin'), '');
  expect(await clearPrefixSlotCopies(folder)).toBe(1);
  expect(await read()).toBe(0);
  const [key] = await files().recent(0);
  // The key is spared because it is in the set. With an empty set, an age of 60,000 spares the
  // fresh file too, while -1000 makes even a new file old enough to go.
  expect(await files().prune(new Set([key!]), -1000)).toBe(0);
  expect(await files().prune(new Set(), 60_000)).toBe(0);
  expect(await files().prune(new Set(), -1000)).toBe(1);
  expect(readdirSync(join(folder, 'kept'))).toEqual([]);
  expect(await clearPrefixSlotCopies(join(folder, 'missing'))).toBe(0);
});

test('a snapshot’s key changes with all that shapes it', () => {
  const input = {
    engineBuild: 'b',
    stateFormat: '1',
    modelSha256: 'm',
    chatTemplateSha256: 't',
    kvType: 'q8_0',
    ctxPerSlot: 1,
    flashAttention: true,
    routingVersion: 1,
    tokens: [1, 2],
  };
  const keys = [
    {},
    { tokens: [1, 3] },
    { routingVersion: 2 },
    { adapter: { id: 'a', sha256: 's', mode: 'm' } },
  ];
  expect(new Set(keys.map((more) => snapshotKey({ ...input, ...more }))).size).toBe(4);
  // Token ids must fit into 32 bits without a sign; these two lie just outside on either side.
  for (const id of [-1, 2 ** 32])
    expect(() => snapshotKey({ ...input, tokens: [id] })).toThrow('invalid token id');
});

test('a lane lets the person’s work pass', async () => {
  const lane = new Lane();
  const order: string[] = [];
  const release = await lane.acquire();
  const all = (['bg', 'fg', 'bg', 'fg'] as const).map((priority, index) =>
    lane.run(priority, () => void order.push(`${priority}${index}`)),
  );
  expect([lane.idle, lane.fgWaiting]).toEqual([false, true]);
  release();
  // Releasing twice must not upset the queue: the order below still has to hold.
  release();
  await Promise.all(all);
  expect(order).toEqual(['fg1', 'fg3', 'bg0', 'bg2']);
  expect(lane.idle).toBe(true);
});

test('a task finds its session again, and the longest idle one makes room for another', async () => {
  let now = 0;
  let count = 0;
  const closed: string[] = [];
  const manager = {
    // Ids count up with each opening, so an id tells whether the pool lent a known session or
    // opened a new one.
    open: async () => `s${++count}`,
    setContext: vi.fn(),
    close: (id: string) => closed.push(id),
  };
  const pool = sessionPool(manager, 2, () => now);
  const get = (key: string, priority: SessionPriority = 'bg', role: SessionRole = 'suggest') =>
    pool.get({ role, variant: 'v', key, priority, owner: 1 });
  const a = (await get('a'))!;
  expect([pool.set(a, 'window', 'x'), pool.set(a, 'window', 'y')]).toEqual([1, 2]);
  // s1 is still claimed, so the same wish gets a second session.
  expect((await get('a'))!.id).toBe('s2');
  // Both places are claimed. Background work gets nothing, while the foreground call on the next
  // line opens s3 beyond the two slots.
  expect(await get('b')).toBeUndefined();
  expect((await get('b', 'fg'))!.id).toBe('s3');
  pool.unclaim(a);
  now = 1;
  expect((await get('a'))!.id).toBe('s1');
  // s1 was claimed at 1, so exactly 30,000 ms have passed and its claim is over. Three are lent
  // for two slots, so two must go: s2 and s3, last used at 0, before s1, used at 1.
  now = 30_001;
  expect((await get('c'))!.id).toBe('s4');
  expect(closed).toEqual(['s2', 's3']);
  pool.forget();
  expect(closed).toEqual(['s2', 's3', 's1', 's4']);
  for (const role of ['suggest', 'edit'] as const) {
    const busy = (await get('d', 'fg', role))!;
    Object.assign(busy, { busy: true, claimedAt: undefined });
    // A busy suggestion session is handed out again, since a new suggestion replaces the one
    // before. For an edit the pool opens another.
    expect((await get('d', 'fg', role)) === busy).toBe(role === 'suggest');
  }
});
