// A document frame has no line to the desktop's main process. The shell passes on these few calls and nothing else.

export const FRAME_DEVICE_CALLS = [
  'ai-device:request',
  'ai-device:abort',
  'ai-device:status',
  'private-mode:get',
] as const;

export const FRAME_DEVICE_EVENTS = [
  'ai-device:chunk',
  'ai-device:status-changed',
  'private-mode:changed',
] as const;

export type FrameDeviceCall = (typeof FRAME_DEVICE_CALLS)[number];
export type FrameDeviceEvent = (typeof FRAME_DEVICE_EVENTS)[number];

export interface DeviceCall {
  id: string;
  channel: FrameDeviceCall;
  args: unknown[];
}

/** `error` is there when the call failed. */
export interface DeviceCallAnswer {
  id: string;
  result?: unknown;
  error?: string;
}

export interface DeviceCallEvent {
  channel: FrameDeviceEvent;
  args: unknown[];
}
