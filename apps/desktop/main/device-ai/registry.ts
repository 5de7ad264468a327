// Finds for each request to the AI on this computer the task that answers it, and ends a request when its caller asks for
// that or goes away.
import { validateDeviceRequest } from '#shared/device-ai/device-request.ts';
import type { DeviceAnswer, DeviceRequestOptions } from '#shared/device-ai/device-states.ts';

export interface DeviceRouteContext {
  /** The id of the window that asks, or that of the main process. */
  owner: number;
  /** Aborted when the request is, or its window has gone. */
  signal: AbortSignal;
  /** Sends a piece of a streamed answer; null ends it. */
  chunk: (text: string | null) => void;
}

export type DeviceRouteHandler = (
  body: Record<string, unknown>,
  context: DeviceRouteContext,
) => Promise<DeviceAnswer>;

export class DeviceRegistry {
  readonly #routes = new Map<string, DeviceRouteHandler>();
  readonly #running = new Map<string, AbortController>();

  /** The last one that registers a path has it. Gives the function that takes it away again. */
  register(path: string, handler: DeviceRouteHandler): () => void {
    this.#routes.set(path, handler);
    return () => {
      if (this.#routes.get(path) === handler) this.#routes.delete(path);
    };
  }

  async request(
    owner: number,
    path: string,
    body: unknown,
    options: DeviceRequestOptions,
    onChunk: (requestId: string, chunk: string | null) => void = () => {},
  ): Promise<DeviceAnswer> {
    validateDeviceRequest(path, body, options);
    const { requestId, stream } = options;
    const handler = this.#routes.get(path);
    if (!handler) return refusal(503, 'unavailable');
    const key = keyOf(owner, requestId);
    if (this.#running.has(key)) return refusal(409, 'running');
    const controller = new AbortController();
    this.#running.set(key, controller);
    const end = () => {
      if (this.#running.get(key) === controller) this.#running.delete(key);
    };
    let isStreaming = false;
    let hasEnded = false;
    const chunk = (text: string | null) => {
      if (hasEnded) return;
      hasEnded = text === null;
      if (hasEnded) end();
      if (stream && !controller.signal.aborted) onChunk(requestId, text);
    };
    try {
      const answer = await handler(body as Record<string, unknown>, {
        owner,
        signal: controller.signal,
        chunk,
      });
      isStreaming = stream && answer.status === 200 && answer.body === undefined;
      return answer;
    } finally {
      if (!isStreaming) end();
    }
  }

  abort(owner: number, requestId: string): void {
    const key = keyOf(owner, requestId);
    this.#running.get(key)?.abort();
    this.#running.delete(key);
  }

  /** Ends every request of the owner. */
  disconnect(owner: number): void {
    for (const [key, controller] of this.#running) {
      if (!key.startsWith(`${owner} `)) continue;
      controller.abort();
      this.#running.delete(key);
    }
  }
}

/** The program's own: there is one AI on this computer. */
export const deviceAiService = new DeviceRegistry();

function keyOf(owner: number, requestId: string): string {
  return `${owner} ${requestId}`;
}

function refusal(status: number, unavailable: string): DeviceAnswer {
  return { status, body: JSON.stringify({ unavailable }) };
}
