// Asks this computer's own model as if it were the service: the same path and body, and an answer that reads the same.
import { STREAMED_DEVICE_PATHS, validateDeviceRequest } from '../device-request.ts';
import type { DeviceAiStatus, DeviceAnswer, DeviceRequestOptions } from '../device-states.ts';

/** What routing uses of a window's way to the model. Document frames have one of their own. */
export interface DeviceBridge {
  /**
   * When a streamed answer comes without a body, its content arrives through `onChunk`, and null
   * marks its end.
   */
  request(
    path: string,
    body: unknown,
    options: DeviceRequestOptions,
    onChunk?: (chunk: string | null) => void,
  ): Promise<DeviceAnswer>;
  abort(requestId: string): Promise<void>;
  status(): Promise<Pick<DeviceAiStatus, 'ready'>>;
  privateMode: { get(): Promise<boolean> };
}

export interface AiTransport {
  fetch(target: string, options?: RequestInit): Promise<Response>;
}

export function deviceTransport(bridge: DeviceBridge): AiTransport {
  return {
    async fetch(path, { body, signal } = {}) {
      signal?.throwIfAborted();
      // A call without a body is sent as an empty object.
      const sent = typeof body === 'string' && body ? JSON.parse(body) : {};
      const options = { stream: STREAMED_DEVICE_PATHS.has(path), requestId: crypto.randomUUID() };
      validateDeviceRequest(path, sent, options);
      const abort = () => void bridge.abort(options.requestId).catch(() => {});
      const pieces = options.stream ? pieceStream(abort) : null;
      const aborted = Promise.withResolvers<never>();
      // Marks the rejection as handled, even if the race below is never reached.
      aborted.promise.catch(() => {});
      // A stop has three to tell: the model, whoever reads the stream, and the wait for the answer
      // below. Failing the stream doesn't call `abort` again, so the model hears of it once.
      const stop = () => {
        abort();
        pieces?.fail(signal!.reason);
        aborted.reject(signal!.reason);
      };
      signal?.addEventListener('abort', stop, { once: true });
      const end = () => signal?.removeEventListener('abort', stop);
      // A streamed answer outlives this call, so its listener stays until the stream is closed,
      // failed or cancelled. For other answers `finally` removes it.
      void pieces?.ended.then(end);
      let isStreaming = false;
      try {
        const asked = bridge.request(path, sent, options, pieces?.take);
        const answer = await Promise.race([asked, aborted.promise]);
        // Even a streamed request can be answered with a body or another status. Then the reply is
        // built from that, and the pieces go unread.
        isStreaming = pieces !== null && answer.status === 200 && answer.body === undefined;
        return isStreaming
          ? new Response(pieces!.stream, { headers: { 'Content-Type': 'text/event-stream' } })
          : new Response(answer.body, {
              status: answer.status,
              headers: { 'Content-Type': 'application/json' },
            });
      } finally {
        if (!isStreaming) end();
      }
    },
  };
}

/** Takes pieces from before anybody reads them. `cancelled` is called when the reader wants no more. */
function pieceStream(cancelled: () => void) {
  const encoder = new TextEncoder();
  const { promise: ended, resolve: end } = Promise.withResolvers<void>();
  let isOpen = true;
  let controller!: ReadableStreamDefaultController<Uint8Array<ArrayBuffer>>;
  // The first ending wins. A null after a cancel, or a stop after the end, does nothing, where
  // closing the controller twice would throw.
  const close = (how: () => void) => {
    if (!isOpen) return;
    isOpen = false;
    how();
    end();
  };
  const stream = new ReadableStream<Uint8Array<ArrayBuffer>>({
    // Runs while the stream is being constructed, so `controller` is set before `take` can be
    // called.
    start(given) {
      controller = given;
    },
    cancel: () => close(cancelled),
  });
  return {
    stream,
    ended,
    // Pieces queue up in the stream until they are read, so they may come before the request
    // itself has resolved. Those after the end are dropped.
    take(piece: string | null) {
      if (piece === null) close(() => controller.close());
      else if (isOpen) controller.enqueue(encoder.encode(piece));
    },
    fail: (reason: unknown) => close(() => controller.error(reason)),
  };
}
