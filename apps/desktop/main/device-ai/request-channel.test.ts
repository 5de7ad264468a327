// A window's way to the AI on this computer: who has it, and when what was asked ends.
import { expect, test } from 'vitest';
import { type StandInWindow, standInHost } from '../../platform/stand-in-host.ts';
import { DeviceRegistry, type DeviceRouteContext } from './registry.ts';
import { registerDeviceAiIPC } from './request-channel.ts';
import { streamedRoute } from './routes/streamed-route.ts';
import { configureDeviceAiState, configureDeviceEngines } from './status-holder.ts';

const PATH = '/ai/doc-autocomplete/stream';
const options = (requestId: string) => ({ requestId, stream: true });

async function channel() {
  const host = standInHost();
  const registry = new DeviceRegistry();
  const { trust } = registerDeviceAiIPC(host, registry);
  const open = async () =>
    ((await host.openWindow({ url: 'http://app/', partition: 'local' })) as StandInWindow).contents;
  // Two windows alike in URL and partition, so trust is the one thing that tells them apart.
  const [known, stranger] = [await open(), await open()];
  trust(known);
  return { host, registry, known, stranger };
}

test('only trusted windows ask, from their top frame, and hear each new status', async () => {
  const { host, known, stranger } = await channel();
  // Each sender fails another part of the check: the stranger was never passed to `trust`, and the
  // known window speaks from a frame below its top one. Both have to be refused in the same way.
  for (const from of [stranger, { contents: known, topFrame: false }]) {
    await expect(host.invoke(from, 'ai-device:status')).rejects.toThrow('Device IPC sender denied');
    await expect(host.invoke(from, 'ai-device:request', PATH, {}, options('request-1'))).rejects.toThrow(
      'denied',
    );
  }
  configureDeviceAiState({ getStatus: () => ({ installed: true, ready: false, variant: 'pc-standard' }) });
  configureDeviceEngines(() => ({ pictures: 'none', speech: 'fits', voices: true }));
  const status = {
    installed: true,
    ready: false,
    variant: 'pc-standard',
    pictures: 'none',
    speech: 'fits',
    voices: true,
  };
  // Only the last event is compared, because it must hold what both configure calls above gave:
  // three fields from the state and three from the engines.
  expect(known.sent.at(-1)).toEqual(['ai-device:status-changed', status]);
  expect(await host.invoke(known, 'ai-device:status')).toEqual(status);
  expect(stranger.sent).toEqual([]);
});

test('a stream ends with its page, and the window may ask again', async () => {
  const { host, registry, known } = await channel();
  let context!: DeviceRouteContext;
  // The handler keeps its context, so that the test can look at the signal after the route has
  // answered. Each new request overwrites it.
  registry.register(PATH, async (_body, given) => {
    context = given;
    given.chunk('data: 1\n\n');
    return { status: 200 };
  });
  const ask = () => host.invoke(known, 'ai-device:request', PATH, {}, options('request-1'));
  expect(await ask()).toEqual({ status: 200 });
  expect(known.sent).toEqual([['ai-device:chunk', 'request-1', 'data: 1\n\n']]);
  // The route has already answered 200 but has sent no null chunk. Leaving the page must still
  // abort its signal.
  known.happen('left');
  expect(context.signal.aborted).toBe(true);
  // The request id is the same as before. Leaving ends requests but takes no trust away; only
  // 'gone' does that. From here `context` belongs to this second request, so the last check sees
  // the explicit abort and not the earlier one.
  expect(await ask()).toEqual({ status: 200 });
  await host.invoke(known, 'ai-device:abort', 'request-1');
  expect(context.signal.aborted).toBe(true);
});

test('a task that fails in the middle of its stream says so and ends it', async () => {
  const { host, registry, known } = await channel();
  const lines: string[] = [];
  const failure = {
    log: { warn: (line: string) => lines.push(line) },
    line: '[x] failed',
    event: { done: true },
  };
  const task = async (_body: object, send: (event: object) => void) => {
    send({ text: 'a' });
    throw new RangeError('secret words');
  };
  registry.register(PATH, streamedRoute(task, failure as never));
  // This resolves without waiting for the task, since a streamed route answers at once. The chunks
  // are therefore polled for below: the text sent before the failure, the failure's event, then
  // the null that ends the stream.
  await host.invoke(known, 'ai-device:request', PATH, {}, options('request-1'));
  await expect
    .poll(() => known.sent.map(([, , chunk]) => chunk))
    .toEqual(['data: {"text":"a"}\n\n', 'data: {"done":true}\n\n', null]);
  // The error's name may be logged, but its message may not: it could hold the person's own text.
  expect(lines).toEqual(['[x] failed RangeError']);
});
