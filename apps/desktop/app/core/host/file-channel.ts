// The person's windows on this computer tell each other what they do to files. A window listens from its first moment on:
// what it hears before it can follow waits.
import type { ExternalChange } from '#shared/service/sync-events.ts';

export const newFileChannel = (): BroadcastChannel => new BroadcastChannel('lx-files');

let early: { channel: BroadcastChannel; changes: ExternalChange[] } | null = null;

export function openFileChannel(): void {
  if (typeof BroadcastChannel === 'undefined') return;
  const [channel, changes]: [BroadcastChannel, ExternalChange[]] = [newFileChannel(), []];
  channel.onmessage = ({ data }: MessageEvent<ExternalChange>) => changes.push(data);
  early = { channel, changes };
}

/** To tell the others by: a window never hears what it tells by the channel that it hears by. */
export const ownFileChannel = (): BroadcastChannel => early?.channel ?? newFileChannel();

/** Hears all that has come and will come, until its channel is closed. */
export function followFileChannel(hear: (change: ExternalChange) => void): BroadcastChannel {
  const { channel, changes } = early ?? { channel: newFileChannel(), changes: [] };
  early = null;
  channel.onmessage = ({ data }: MessageEvent<ExternalChange>) => hear(data);
  changes.forEach(hear);
  return channel;
}
