// How a message travels between the shell and a document frame: as a window message that carries a channel
// and its arguments. Both ends post to one known origin and take envelopes from one known window only.
import { appOriginOf } from '#shared/shell/local-hosts.ts';

export const FRAME_IPC = 'veskarune-ipc';

export interface FrameIpcEnvelope {
  type: typeof FRAME_IPC;
  channel: string;
  /** The host's arguments; from the frame, a list that holds the one payload. */
  args: unknown[];
}

export function frameEnvelope(channel: string, args: unknown[]): FrameIpcEnvelope {
  return { type: FRAME_IPC, channel, args };
}

export function isFrameEnvelope(data: unknown): data is FrameIpcEnvelope {
  if (typeof data !== 'object' || data === null) return false;
  const { type, channel, args } = data as Partial<FrameIpcEnvelope>;
  return type === FRAME_IPC && typeof channel === 'string' && Array.isArray(args);
}

/**
 * The origin of the shell that holds a document frame. A document on a host of its own belongs to the app beside
 * it; every other document is served from the shell's own origin.
 */
export function shellOriginFor(frameOrigin: string): string {
  return appOriginOf(frameOrigin);
}
