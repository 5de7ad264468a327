// A page's own scripts can send the shell what its runtime sends. What they get must be no more than a page may have.
import { beforeEach, expect, test, vi } from 'vitest';
import type { AiDeviceBridge } from '#shared/device-ai/device-bridge.ts';
import type { DeviceCall } from '#shared/frame/device-ai.ts';
import { shellCapabilities } from '../../core/host/host.ts';
import { editorFrame, type FrameTarget } from '../frame/frame-target.ts';
import { answerDeviceCall, installDeviceEvents } from './device-ai-relay.ts';

vi.mock('../../core/host/host.ts');
vi.mock('../frame/frame-target.ts', async (original) => ({
  ...(await original<object>()),
  editorFrame: vi.fn(),
}));

const request = vi.fn<AiDeviceBridge['request']>(async () => ({ status: 200 }));
const abort = vi.fn(async () => {});
const device = { request, abort, onStatus: () => () => {}, privateMode: { onChange: () => () => {} } };

beforeEach(() => {
  vi.clearAllMocks();
  vi.mocked(shellCapabilities).mockReturnValue({ aiDevice: device } as never);
});

/** Shows a page, and gives what it is sent. */
function openFrame(): unknown[][] {
  const sent: unknown[][] = [];
  const frame = { isConnected: true, send: (...message: unknown[]) => sent.push(message) };
  vi.mocked(editorFrame).mockReturnValue(frame as unknown as FrameTarget);
  return sent;
}
const call = (channel: string, ...args: unknown[]) =>
  answerDeviceCall({ id: 'c', channel, args } as DeviceCall, () => 'team/plan.html');
const options = { stream: true, requestId: 'request-1' };

test.each([
  ['ai-device:request', '/chat/send'],
  ['ai-device:request', '/ai/doc-autocomplete/../../chat/send'],
  ['ai-device:request', '/ai/page-edit-inline'],
  ['private-mode:set', false],
])('%s with %s is refused', async (channel, first) => {
  const sent = openFrame();
  await call(channel, first, {}, options);
  expect(sent).toEqual([['ai-device:answer', { id: 'c', error: 'This page can’t ask that' }]]);
  expect(request).not.toHaveBeenCalled();
});

test('a page asks about itself only, and hears and stops nobody else’s answers', async () => {
  const first = openFrame();
  await call('ai-device:request', '/ai/doc-autocomplete/stream', { pagePath: 'team/pay.html' }, options);
  const [, body, { requestId }, onChunk] = request.mock.calls[0]!;
  expect(body).toEqual({ pagePath: 'team/plan.html' });
  expect(requestId).not.toBe('request-1');

  const second = openFrame();
  await call('ai-device:abort', 'request-1');
  await call('ai-device:abort', requestId);
  expect(abort).not.toHaveBeenCalled();
  onChunk!('data: 1\n\n');
  expect(first.at(-1)).toEqual([
    'ai-device:event',
    { channel: 'ai-device:chunk', args: ['request-1', 'data: 1\n\n'] },
  ]);
  expect(second.map(([channel]) => channel)).toEqual(['ai-device:answer', 'ai-device:answer']);
  installDeviceEvents()();
  expect(abort).toHaveBeenCalledExactlyOnceWith(requestId);
});
