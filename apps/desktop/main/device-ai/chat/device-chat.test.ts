/*
 * Plays whole chat turns through `DeviceChat` with a scripted model and a faked workspace, and
 * checks both sides of each turn: the events that the window hears and the steps that are posted.
 * A turn begins with a post to `begin`, may post tool calls, and is closed by a post to `finish`,
 * which is why many tests look at the last step. Tests that need another course replace members of
 * the same `tools` object that the chat was built with, before they call `send`. One test feeds
 * the filter for proposed replies directly.
 */
import { expect, test } from 'vitest';
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import { DeviceApiError } from '../device-api.ts';
import type { JobEvents } from '../sessions/session-types.ts';
import { testModel } from '../tasks/test-model.ts';
import { DeviceChat } from './device-chat.ts';
import { parseReplies, RepliesStreamFilter } from './replies.ts';

const tool = { name: 'find_files', description: 'Finds files', parameters: { type: 'object', properties: {} } };

/**
 * `answers` are what the model says, in order, `turn` overrides what `begin` answers, and
 * `canCall` decides whether the model calls tools itself or is asked which one to use.
 */
function chat(answers: Parameters<typeof testModel>[0], turn: Partial<DeviceTurn> = {}, canCall = false) {
  const model = testModel(answers);
  const steps: [string, unknown][] = [];
  const events: object[] = [];
  const { tools } = model;
  tools.manager.canCallTools = async () => canCall;
  tools.post = async (_, path, body) => {
    // Recorded before it is answered. A test that puts its own `post` in front and answers tool
    // calls there won't find those calls in `steps`.
    steps.push([path, body]);
    if (path === '/chat/device/begin')
      return {
        turnId: 't1',
        threadId: 'a',
        making: '',
        vars: {},
        tools: [],
        events: [{ type: 'thread' }],
        history: [{ role: 'user', content: 'When does it leave?' }],
        ...turn,
      };
    return path.endsWith('/tool') ? { content: 'Ferry: at nine', events: [{ type: 'step' }] } : null;
  };
  const device = new DeviceChat(tools, 1);
  const send = (signal = new AbortController().signal) =>
    device.send({ message: 'x' }, (event) => events.push(event), signal);
  return { ...model, device, steps, events, send };
}

test('a reply is told as it is written, and its proposals apart', async () => {
  const { send, steps, events } = chat(['At nine.<replies>\n- And on Sunday?\n</replies>']);
  await send();
  expect(events).toEqual([{ type: 'thread' }, { type: 'delta', text: 'At nine.' }]);
  expect(steps.at(-1)).toEqual([
    ...['/chat/device/t1/finish', { text: 'At nine.', replies: ['And on Sunday?'], status: 'complete' }],
  ]);
});

test('a model without tool calls picks tools by answering questions', async () => {
  // Each tool takes two answers, one that picks it and one that gives its input; picking "answer"
  // leads to the reply itself. The third prompt, `tasks[2]`, is thus the first that can hold a
  // tool's result.
  const asks = ['{"tool":"find_files"}', '{"query":" ferry "}', '{"tool":"answer"}', 'At nine.'];
  const { send, steps, events, tasks } = chat(asks, { tools: [tool] });
  await send();
  expect(steps[1]).toEqual(['/chat/device/t1/tool', { name: 'find_files', input: { query: 'ferry' } }]);
  expect(tasks[2]).toContain('<result of="find_files">\nFerry: at nine\n</result>');
  expect(events.slice(1, 3)).toEqual([{ type: 'activity', kind: 'search' }, { type: 'step' }]);
  expect(steps.at(-1)![1]).toMatchObject({ text: 'At nine.', status: 'complete' });
});

test('what tools answer to such a model is cut to the room of the chat', async () => {
  const pick = '{"tool":"find_files"}';
  // After the third tool there is no further pick: the seventh answer is already the reply.
  const asks = [pick, '{"query":"a"}', pick, '{"query":"b"}', pick, '{"query":"c"}', 'At nine.'];
  const { send, steps, tools, tasks } = chat(asks, { tools: [tool] });
  // As in Japanese.
  tools.manager.countTokens = async (text) => text.length;
  const { post } = tools;
  tools.post = async (owner, path, body) =>
    path.endsWith('/tool') ? { content: 'x'.repeat(5000), events: [] } : post(owner, path, body);
  await send();
  expect(steps.at(-1)![1]).toMatchObject({ text: 'At nine.', status: 'complete' });
  // This is the prompt for the third tool's input. Two results of 5000 letters stand before it,
  // 10000 in all, so it stays below 9200 only if they were cut.
  expect(tasks.at(-2)!.length).toBeLessThan(9200);
  expect(tasks.at(-2)).toContain('Cut here');
});

test('a model’s own tool call is taken to the workspace, and its thinking aloud taken back', async () => {
  const { send, steps, events, tools } = chat([], { tools: [tool] }, true);
  let heard: JobEvents;
  tools.manager.generate = (_, options, jobEvents) => {
    expect(options.tools).toEqual([tool]);
    heard = jobEvents;
    // Put off until `generate` has returned the job's name, as events of a real job would come
    // later, too.
    queueMicrotask(() => {
      heard.token('Let me look');
      heard.retract?.();
      heard.toolCall({ callId: 'c', name: 'find_files', args: {} });
    });
    return 'job';
  };
  tools.manager.toolResult = (_job, _call, result) => {
    // The model repeats the result that it was handed, so the reply shows that only `content`
    // reaches it and not the step's `events`.
    heard.token(JSON.stringify(result));
    heard.done({
      status: 'ok',
      usage: { readTokens: 0, cachedTokens: 0, writeTokens: 0, totalMs: 0 },
      staleStable: false,
    });
  };
  await send();
  expect(events.slice(1, 3)).toEqual([{ type: 'delta', text: 'Let me look' }, { type: 'retract' }]);
  expect(steps.at(-1)![1]).toMatchObject({ text: '{"content":"Ferry: at nine"}' });
});

test('a message that the keeper refuses is refused with its reason', async () => {
  const { send, events, tools } = chat([]);
  // Even `begin` is refused here, so there is no thread event before the error, and its code is
  // the status as text.
  tools.post = () => Promise.reject(new DeviceApiError(409, 'Conflict'));
  await send();
  expect(events).toEqual([{ type: 'error', code: '409' }]);
});

test('a reply that was stopped from another window ends at its next step', async () => {
  const { tools, send, steps, events } = chat([], { tools: [tool] }, true);
  const { post } = tools;
  // Only the tool step fails. The other posts still go to the recording one, so that `finish` can
  // be checked.
  tools.post = (owner, path, body) =>
    path.endsWith('/tool') ? Promise.reject(new DeviceApiError(404, 'Not Found')) : post(owner, path, body);
  tools.manager.generate = (_, _options, heard) => {
    const usage = { readTokens: 0, cachedTokens: 0, writeTokens: 0, totalMs: 0 };
    // Nothing else ends this job: without a cancel by the chat, `send` would wait until the test
    // times out.
    tools.manager.cancel = () => heard.done({ status: 'cancelled', usage, staleStable: false });
    queueMicrotask(() => heard.toolCall({ callId: 'c', name: 'find_files', args: {} }));
    return 'job';
  };
  await send();
  expect(steps.at(-1)![1]).toMatchObject({ status: 'stopped' });
  expect(events).not.toContainEqual(expect.objectContaining({ type: 'error' }));
});

test('a reply that is cut off by a reload has failed, and was not stopped', async () => {
  const reloaded = new AbortController();
  const { tools, send, steps } = chat([]);
  tools.manager.generate = (_, _options, events) => {
    const usage = { readTokens: 0, cachedTokens: 0, writeTokens: 0, totalMs: 0 };
    tools.manager.cancel = () => events.done({ status: 'cancelled', usage, staleStable: false });
    queueMicrotask(() => {
      events.token('At ');
      // Aborting the signal is what tells a reload from a stop: the same cancelled job ends as
      // "error" here, and as "stopped" when `stop` was called.
      reloaded.abort();
    });
    return 'job';
  };
  await send(reloaded.signal);
  expect(steps.at(-1)![1]).toMatchObject({ text: 'At', status: 'error' });
});

// Pieces of 1 and 3 letters split the tags, while 100 is longer than the text and brings it whole.
test.each([1, 3, 100])('proposed replies are found in any language, %i letters at a time', (length) => {
  // "İ" becomes two code units in lower case, so a position found in a lowercased copy would be
  // off in the text itself. The closing tag also differs in case from the opening one.
  const text = 'İyi günler. <replies>İyi fikir\nİptal et\nİlerle</Replies> Son.';
  const filter = new RepliesStreamFilter();
  let shown = '';
  for (let at = 0; at < text.length; at += length) shown += filter.push(text.slice(at, at + length));
  const { tail, block } = filter.finish();
  // The tail counts as shown, since the filter may hold back letters until it finishes. Both
  // spaces around the block stay.
  expect([shown + tail, parseReplies(block)]).toEqual([
    'İyi günler.  Son.',
    ['İyi fikir', 'İptal et', 'İlerle'],
  ]);
});

test('a turn ends at its keeper however it went', async () => {
  // The model refuses the job before a word is written, and the turn is still closed with a
  // `finish`.
  const busy = chat([{ rejected: 'busy' }]);
  await busy.send();
  expect(busy.events.at(-1)).toEqual({ type: 'error', code: 'busy' });
  expect(busy.steps.at(-1)![1]).toMatchObject({ status: 'error' });

  const running = chat([]);
  running.tools.manager.generate = (_, _options, events) => {
    running.tools.manager.cancel = () =>
      events.done({
        status: 'cancelled',
        usage: { readTokens: 0, cachedTokens: 0, writeTokens: 0, totalMs: 0 },
        staleStable: false,
      });
    queueMicrotask(() => {
      events.token('At ');
      // The running turn belongs to thread "a", so a stop for "b" finds nothing and leaves it
      // alone.
      expect([running.device.stop('b'), running.device.stop('a')]).toEqual([false, true]);
    });
    return 'job';
  };
  await running.send();
  expect(running.steps.at(-1)![1]).toEqual({ text: 'At', replies: [], status: 'stopped' });
  // Once the turn has ended there is nothing left to stop, even for its own thread.
  expect(running.device.stop('a')).toBe(false);
});
