// A reply that a maker of cloud AI streams to this window, asked with the person's own key.
import type { AIProvider } from '#shared/device-ai/providers.ts';
import type { AiRequest } from '#shared/service/generation.ts';
import type { ReplyHearer, StreamEnd } from '../../core/service/ai-reply.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';

/** What arrives says nothing of its request: the next one begins when the last has ended, also one that nobody hears any more. */
let last: Promise<unknown> = Promise.resolve();

/** Only a change of one element: all else needs what the service tells its models. */
export function fitsOwnKey({ context }: AiRequest): boolean {
  return context.elements?.length === 1 && !context.rangeHtml;
}

export async function readOwnKeyReply(
  provider: AIProvider,
  { callId, messages, context }: AiRequest,
  hear: ReplyHearer,
  signal: AbortSignal,
): Promise<StreamEnd> {
  const [element] = context.elements ?? [];
  const about = { cssSelector: element?.cssSelector, elementHtml: element?.outerHTML };
  const answer = last.then(async () => {
    signal.throwIfAborted();
    const stop = window.veskarune.onAIStream({
      onChunk: (text) => signal.aborted || hear.onChunk(text),
      onEnd() {},
      onError() {},
    });
    try {
      // By these the service says which model is the best for it.
      const routing = { callId, authToken: getAuthToken() ?? undefined };
      return await window.veskarune.invoke('ai:sendMessage', {
        provider,
        messages,
        context: about,
        ...routing,
      });
    } finally {
      stop();
    }
  });
  last = answer.catch(() => {});
  const result = await answer;
  if (!result.success) throw new Error(result.error);
  return { confirmed: true };
}
