// A document frame has no line to the desktop's main process. The shell passes on what lets Vyr write along and connect shapes,
// for the open page alone: a page's own scripts are strangers, and could ask the same. A frame hears of its own requests only.
import type { AiDeviceBridge } from '#shared/device-ai/device-bridge.ts';
import type { DeviceRequestOptions } from '#shared/device-ai/device-states.ts';
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { shellCapabilities } from '../../core/host/host.ts';
import { editorFrame, type FrameTarget, sendToFrame, toEditorFrame } from '../frame/frame-target.ts';

const OPEN_TO_PAGES = /^\/ai\/(?:doc-autocomplete|diagram)\/[a-z-]+$/;

type Call = FrameToHost['ai-device:call'];

/** What runs for a frame: the ids that it gave, and ours. */
const running = new Map<FrameTarget, Map<string, string>>();

export async function answerDeviceCall(
  call: Call | null | undefined,
  pagePath: () => string | null,
): Promise<void> {
  const frame = editorFrame();
  if (!frame || typeof call?.id !== 'string') return;
  const { id } = call;
  try {
    const device = shellCapabilities()?.aiDevice;
    if (!device) throw new Error('No AI on this computer');
    const result = await answerOf(device, frame, call, pagePath());
    sendToFrame(frame, 'ai-device:answer', { id, result });
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    sendToFrame(frame, 'ai-device:answer', { id, error: message });
  }
}

/** Tells the open page's frame how the engine is, until the function that it answers is called. That ends its requests too. */
export function installDeviceEvents(): () => void {
  const device = shellCapabilities()?.aiDevice;
  if (!device) return () => {};
  const ends = [
    device.onStatus((status) =>
      toEditorFrame('ai-device:event', { channel: 'ai-device:status-changed', args: [status] }),
    ),
    device.privateMode.onChange((isOn) =>
      toEditorFrame('ai-device:event', { channel: 'private-mode:changed', args: [isOn] }),
    ),
  ];
  return () => {
    for (const end of ends) end();
    endRequests(device, () => true);
  };
}

async function answerOf(
  device: AiDeviceBridge,
  frame: FrameTarget,
  { channel, args }: Call,
  pagePath: string | null,
): Promise<unknown> {
  const [first, body, options] = Array.isArray(args) ? args : [];
  if (channel === 'ai-device:status') return device.status();
  if (channel === 'private-mode:get') return device.privateMode.get();
  if (channel === 'ai-device:abort') {
    const own = running.get(frame)?.get(String(first));
    return own && device.abort(own);
  }
  if (channel !== 'ai-device:request' || typeof first !== 'string' || !OPEN_TO_PAGES.test(first))
    throw new Error('This page can’t ask that');
  endRequests(device, (other) => !other.isConnected);
  return request(device, frame, first, { ...(body as object), pagePath }, options as DeviceRequestOptions);
}

async function request(
  device: AiDeviceBridge,
  frame: FrameTarget,
  path: string,
  body: object,
  { stream, requestId }: DeviceRequestOptions,
): Promise<unknown> {
  const own = running.get(frame) ?? new Map<string, string>();
  running.set(frame, own);
  const id = crypto.randomUUID();
  own.set(requestId, id);
  const end = () => own.delete(requestId);
  let isStreaming = false;
  try {
    const answer = await device.request(path, body, { stream, requestId: id }, (chunk) => {
      sendToFrame(frame, 'ai-device:event', { channel: 'ai-device:chunk', args: [requestId, chunk] });
      if (chunk === null) end();
    });
    isStreaming = stream && answer.status === 200 && answer.body === undefined;
    return answer;
  } finally {
    if (!isStreaming) end();
  }
}

function endRequests(device: AiDeviceBridge, isOver: (frame: FrameTarget) => boolean): void {
  for (const [frame, own] of running) {
    if (!isOver(frame)) continue;
    running.delete(frame);
    for (const id of own.values()) void device.abort(id).catch(() => {});
  }
}
