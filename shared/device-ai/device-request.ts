// What a window may ask of the AI on this computer. Windows and the main process make sure of it with the same words.
import type { DeviceRequestOptions } from './device-states.ts';

export const DEVICE_IMAGE_PATHS = { draw: '/ai/image/draw' } as const;

export const DEVICE_AUDIO_PATHS = {
  script: '/ai/audio/script',
  record: '/ai/audio/record',
  transcribe: '/ai/audio/transcribe',
} as const;

/** Each as the service has it, below "/api/v1". */
export const DEVICE_CALL_PATHS = [
  '/chat/send',
  '/chat/stop',
  '/ai/page-edit-inline',
  '/ai/element-create',
  '/ai/doc-autocomplete/context',
  '/ai/doc-autocomplete/stream',
  '/ai/doc-autocomplete/outcome',
  '/ai/doc-autocomplete/outline-start',
  '/ai/page-intelligence/name',
  '/ai/page-intelligence/suggestions',
  '/ai/doc-tools/proofread',
  '/ai/doc-tools/define',
  '/ai/doc-tools/translate',
  '/ai/diagram/connect',
  '/ai/diagram/next',
  '/ai/create/doc-section',
  '/ai/create/capture-page',
  '/ai/create/web-page',
  '/ai/create/deck-slides',
  '/ai/slides-video/motion',
  '/ai/slides-video/script',
  ...Object.values(DEVICE_IMAGE_PATHS),
  ...Object.values(DEVICE_AUDIO_PATHS),
] as const;

export type DeviceCallPath = (typeof DEVICE_CALL_PATHS)[number];

/** Their answers come in pieces. */
export const STREAMED_DEVICE_PATHS: ReadonlySet<string> = new Set<DeviceCallPath>([
  '/chat/send',
  '/ai/doc-autocomplete/stream',
  DEVICE_IMAGE_PATHS.draw,
  DEVICE_AUDIO_PATHS.record,
]);

export const DEVICE_REQUEST_ID = /^[A-Za-z\d-]{8,64}$/;
export const MAX_DEVICE_BODY_BYTES = 16 * 2 ** 20;

/** Throws a `TypeError` that says what is wrong. */
export function validateDeviceRequest(path: unknown, body: unknown, options: unknown): void {
  if (typeof path !== 'string' || !(DEVICE_CALL_PATHS as readonly string[]).includes(path))
    throw new TypeError('Invalid device path');
  if (!options || typeof options !== 'object') throw new TypeError('Invalid device options');
  const { stream, requestId } = options as Partial<DeviceRequestOptions>;
  if (typeof stream !== 'boolean' || typeof requestId !== 'string' || !DEVICE_REQUEST_ID.test(requestId))
    throw new TypeError('Invalid device request id/options');
  if (!body || typeof body !== 'object' || Array.isArray(body)) throw new TypeError('Invalid device body');
  if (new TextEncoder().encode(JSON.stringify(body)).length > MAX_DEVICE_BODY_BYTES)
    throw new TypeError('Device body too large');
}
