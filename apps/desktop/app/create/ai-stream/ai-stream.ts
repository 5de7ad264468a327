// The client through which the shell's runs hear an AI: a run subscribes, then sends its request. Ending the
// subscription ends the request too, and nothing is heard after that.
import type { AiRequest } from '#shared/service/generation.ts';
import { desktopUsesOwnKey } from '../../core/ai/own-key.ts';
import { type ReplyHearer, readAiReply, type StreamEnd } from '../../core/service/ai-reply.ts';
import { errText } from '../../core/service/network-error.ts';
import { fitsOwnKey, readOwnKeyReply } from './own-key-reply.ts';

export interface AiStreamListeners extends ReplyHearer {
  onEnd(end: StreamEnd): void;
  onError(failure: unknown): void;
}

let pending: { listeners: AiStreamListeners; signal: AbortSignal } | null = null;

export const aiStream = {
  /** For the next `send`. Answers the function that ends the subscription. */
  subscribe(listeners: AiStreamListeners): () => void {
    const stop = new AbortController();
    pending = { listeners, signal: stop.signal };
    return () => stop.abort();
  },

  /** Settles when the reply has ended. */
  async send(request: AiRequest): Promise<{ success: boolean; error?: string }> {
    if (!pending) return { success: false, error: 'No stream listeners' };
    const { listeners, signal } = pending;
    pending = null;
    const heard: ReplyHearer = {
      onTaken: () => signal.aborted || listeners.onTaken?.(),
      onChunk: (text) => signal.aborted || listeners.onChunk(text),
      onRetry: (attempt) => signal.aborted || listeners.onRetry?.(attempt),
    };
    try {
      signal.throwIfAborted();
      const provider = fitsOwnKey(request) ? await desktopUsesOwnKey() : null;
      signal.throwIfAborted();
      const end = provider
        ? await readOwnKeyReply(provider, request, heard, signal)
        : await readAiReply(request, heard, signal);
      signal.throwIfAborted();
      listeners.onEnd(end);
      return { success: true };
    } catch (failure) {
      if (signal.aborted) return { success: false, error: 'aborted' };
      listeners.onError(failure);
      return { success: false, error: errText(failure, '') };
    }
  },
};

export function streamEndConfirmed(end: StreamEnd | null | undefined): boolean {
  return end?.confirmed === true;
}
