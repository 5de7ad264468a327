// The video maker's questions to the AI on this computer. The main process asks them itself, for no window.
import { randomUUID } from 'node:crypto';
import type { DeviceAnswer, DeviceRequestOptions } from '#shared/device-ai/device-states.ts';

/** No window has this id. */
export const MAIN_DEVICE_OWNER = 0;

export interface DeviceAiRequests {
  request(owner: number, path: string, body: unknown, options: DeviceRequestOptions): Promise<DeviceAnswer>;
  abort(owner: number, requestId: string): void;
}

/** What the model wrote, or null when it gave nothing that can be used. */
export async function askDeviceVideo(
  device: DeviceAiRequests,
  path: string,
  task: unknown,
  signal: AbortSignal,
): Promise<string | null> {
  if (signal.aborted) return null;
  const requestId = randomUUID();
  const abort = () => device.abort(MAIN_DEVICE_OWNER, requestId);
  signal.addEventListener('abort', abort);
  try {
    const answer = await device.request(MAIN_DEVICE_OWNER, path, { task }, { stream: false, requestId });
    if (answer.status !== 200 || typeof answer.body !== 'string') return null;
    const raw: unknown = JSON.parse(answer.body)?.raw;
    return typeof raw === 'string' ? raw : null;
  } finally {
    signal.removeEventListener('abort', abort);
  }
}
