// Before a page is written, its frame is asked for the typing that it still holds.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { pause } from '../../core/pause.ts';
import { type SendToFrame, toEditorFrame } from '../frame/frame-target.ts';

export const FLUSH_TIMEOUT_MS = 400;

const waiting = new Map<string, () => void>();
const holders = new Set<HandOver>();

/** What takes a moment, as speech that is still being written down, is waited for. An entry that `isEntryKept` may wait. */
type HandOver = (isEntryKept: boolean) => void | Promise<void>;

/** A part of the shell holds words for the page: it sends them before the frame is asked. Until the answered function is called. */
export function holdWriting(handOver: HandOver): () => void {
  holders.add(handOver);
  return () => holders.delete(handOver);
}

/** True when the frame confirmed in time that all of it has been reported. A cell that `isEntryKept` stays open for typing. */
export async function flushEditorWriting(
  send: SendToFrame = toEditorFrame,
  timeoutMs = FLUSH_TIMEOUT_MS,
  isEntryKept = false,
): Promise<boolean> {
  const handed = [...holders].map((handOver) => handOver(isEntryKept)).filter(Boolean);
  if (handed.length) await Promise.race([Promise.all(handed), pause(timeoutMs)]);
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
