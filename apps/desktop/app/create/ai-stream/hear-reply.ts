// One reply, from its request to however it ends. The subscription and the watch for a stop are over before the run
// learns of the end, so nothing that comes late can reach it.
import type { AiRequest } from '#shared/service/generation.ts';
import type { StopWatch } from '../../ai-partner/element-edit/watch-stop.ts';
import { classifyAiError } from '../../core/service/ai-error.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { aiStream, streamEndConfirmed } from './ai-stream.ts';

/** What went wrong with a run: its kind, as `classifyAiError` names them, and what the person reads. */
export interface RunFailure {
  kind: string;
  message: string;
}

/** `reply` is as much as had arrived. Where the service has taken the request, it may go on with the reply. */
export type HeardReply = { reply: string } & (
  | { ending: 'whole' | 'stopped' }
  | { ending: 'cut-off' | 'failed'; failure: RunFailure; isTaken: boolean }
);

/** `onText` hears the reply so far; it is empty again when the reply starts over. */
export function hearReply(
  request: AiRequest,
  stop: StopWatch,
  onText: (reply: string) => void,
): Promise<HeardReply> {
  return new Promise((resolve) => {
    let reply = '';
    let isTaken = false;
    const hear = (text: string) => {
      reply = text;
      onText(reply);
    };
    const end = (heard: HeardReply) => {
      unsubscribe();
      stop.dispose();
      resolve(heard);
    };
    const unsubscribe = aiStream.subscribe({
      onTaken() {
        isTaken = true;
      },
      onChunk: (text) => hear(reply + text),
      onRetry: () => hear(''),
      onEnd(record) {
        if (streamEndConfirmed(record)) end({ reply, ending: 'whole' });
        else end({ reply, ending: 'cut-off', failure: failureOf('network', 'ai.replyCutOff'), isTaken });
      },
      onError: (error) => end({ reply, ending: 'failed', failure: classifyAiError(error), isTaken }),
    });
    stop.onStop(() => end({ reply, ending: 'stopped' }));
    void aiStream.send(request);
  });
}

export function failureOf(kind: string, messageKey: string): RunFailure {
  return { kind, message: translateStandalone(messageKey) };
}
