// A document frame has no line to the desktop's main process. The shell passes on the few calls that let Vyr work on
// this device, with their events, and nothing else.

import { FRAME_DEVICE_CALLS, FRAME_DEVICE_EVENTS } from '#shared/frame/device-ai.ts';
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { toEditorFrame } from '../frame/frame-target.ts';

export async function answerDeviceCall(call: FrameToHost['ai-device:call'] | null | undefined): Promise<void> {
  if (typeof call?.id !== 'string' || !FRAME_DEVICE_CALLS.includes(call.channel)) return;
  const { id, channel, args } = call;
  try {
    // The main process checks what it is given: it comes from a page.
    const given = (Array.isArray(args) ? args : []) as [];
    const result = await window.veskarune.invoke(channel, ...given);
    toEditorFrame('ai-device:answer', { id, result });
  } catch (error) {
    toEditorFrame('ai-device:answer', { id, error: error instanceof Error ? error.message : String(error) });
  }
}

/** Passes the device's events on to the open page's frame, until the function that it answers is called. */
export function installDeviceEvents(): () => void {
  const ends = FRAME_DEVICE_EVENTS.map((channel) => {
    const pass = (...args: unknown[]) => toEditorFrame('ai-device:event', { channel, args });
    try {
      return window.veskarune.onMenuEvent(channel, pass);
    } catch {
      // The main window's bridge object has no such events, and pages open there all the same.
      return () => {};
    }
  });
  return () => {
    for (const end of ends) end();
  };
}
