/** The AI on this computer as a document frame reaches it: through the shell, which lets through little. */
import type { DeviceAiStatus, DeviceAnswer } from '#shared/device-ai/device-states.ts';
import type { DeviceBridge } from '#shared/device-ai/routing/device-transport.ts';
import type { FrameDeviceCall } from '#shared/frame/device-ai.ts';
import { onHostMessage, postToHost } from '../core/frame/host-link.ts';

export interface FrameDevice extends DeviceBridge {
  status(): Promise<DeviceAiStatus>;
}

export function connectFrameDevice(changed: {
  status(status: DeviceAiStatus): void;
  privateMode(isOn: boolean): void;
}): FrameDevice {
  // Calls that wait for the shell's answer, by the id sent along with them.
  const asked = new Map<string, { done(result: unknown): void; fail(error: Error): void }>();
  // Chunk handlers by request id, which is not the id of the call that started the request.
  const streams = new Map<string, (chunk: string | null) => void>();
  onHostMessage('ai-device:answer', ({ id, result, error }) => {
    const question = asked.get(id);
    // Taken out before it is settled, so a second answer with the same id finds nothing. An
    // unknown id is ignored.
    asked.delete(id);
    if (error === undefined) question?.done(result);
    else question?.fail(new Error(error));
  });
  onHostMessage('ai-device:event', ({ channel, args }) => {
    if (channel === 'ai-device:status-changed') changed.status(args[0] as DeviceAiStatus);
    if (channel === 'private-mode:changed') changed.privateMode(args[0] === true);
    if (channel !== 'ai-device:chunk') return;
    const [id, chunk] = args as [string, string | null];
    // The closing null is passed on as well, which tells the handler that the stream has ended;
    // after that it is forgotten.
    streams.get(id)?.(chunk);
    if (chunk === null) streams.delete(id);
  });
  const call = <T>(channel: FrameDeviceCall, ...args: unknown[]) =>
    new Promise<T>((done, fail) => {
      const id = crypto.randomUUID();
      // Registered before the message goes out, so the answer finds its promise.
      asked.set(id, { done: done as (result: unknown) => void, fail });
      postToHost('ai-device:call', { id, channel, args });
    });

  return {
    async request(path, body, options, onChunk) {
      const { requestId, stream } = options;
      // The handler is in place before the request leaves, because chunks arrive as separate
      // events and may come before the answer.
      if (stream && onChunk) streams.set(requestId, onChunk);
      let isStreaming = false;
      try {
        const answer = await call<DeviceAnswer>('ai-device:request', path, body, options);
        // Status 200 without a body means the text comes in chunks, so the handler stays until the
        // closing null. In other cases, a failed call included, the finally block removes it.
        isStreaming = answer.status === 200 && answer.body === undefined;
        return answer;
      } finally {
        if (!isStreaming) streams.delete(requestId);
      }
    },
    async abort(requestId) {
      // Chunks that still arrive after this reach no handler; the handler gets no closing null
      // from here.
      streams.delete(requestId);
      await call('ai-device:abort', requestId);
    },
    status: () => call('ai-device:status'),
    privateMode: { get: () => call('private-mode:get') },
  };
}
