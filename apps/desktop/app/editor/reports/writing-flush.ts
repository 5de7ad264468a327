// Before a page is written, its frame is asked for the typing that it still holds.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { type SendToFrame, toEditorFrame } from '../frame/frame-target.ts';

export const FLUSH_TIMEOUT_MS = 400;

const waiting = new Map<string, () => void>();
const holders = new Set<() => void>();

/** A part of the shell holds words for the page: it sends them before the frame is asked. Until the answered function is called. */
export function holdWriting(handOver: () => void): () => void {
  holders.add(handOver);
  return () => holders.delete(handOver);
}

/** True when the frame confirmed in time that all of it has been reported. A cell that `isEntryKept` stays open for typing. */
export function flushEditorWriting(
  send: SendToFrame = toEditorFrame,
  timeoutMs = FLUSH_TIMEOUT_MS,
  isEntryKept = false,
): Promise<boolean> {
  for (const handOver of holders) handOver();
  const id = `w${Date.now().toString(36)}${Math.random().toString(36).slice(2, 8)}`;
  return new Promise((resolve) => {
    const end = (committed: boolean) => {
      clearTimeout(timer);
      waiting.delete(id);
      resolve(committed);
    };
    const timer = setTimeout(() => end(false), timeoutMs);
    waiting.set(id, () => end(true));
    try {
      send('typing:flush', isEntryKept ? { id, isEntryKept } : { id });
    } catch {
      end(false);
    }
  });
}

/** Takes the frame's "typing:flushed". One that comes too late is ignored. */
export function noteTypingFlushed(answer: FrameToHost['typing:flushed'] | null | undefined): void {
  waiting.get(answer?.id ?? '')?.();
}
