// Everything that a document frame tells the shell arrives here. Whoever needs a message listens for its channel; a
// message whose listener fails reaches the others all the same.

import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import type { FrameChannel, FrameToHost } from '#shared/frame/frame-channels.ts';
import { createLogger } from '../../core/log/logger.ts';

type Hear<C extends FrameChannel> = (payload: FrameToHost[C]) => void;

const log = createLogger('frame');
const hearers = new Map<string, Set<(payload: never) => void>>();

/** Hears one kind of message from the open page's frame, until the function that it answers is called. */
export function onFrameReport<C extends FrameChannel>(channel: C, hear: Hear<C>): () => void {
  const listeners = hearers.get(channel) ?? new Set();
  hearers.set(channel, listeners.add(hear));
  return () => listeners.delete(hear);
}

/** Hears what the page's document tools ask of the shell. Each listener takes the fields that it knows. */
export function onDocUi(hear: (message: DocUiMessage) => void): () => void {
  return onFrameReport('doc:ui', hear);
}

/** For the pane: a message came from the frame that it shows. */
export function takeFrameReport(channel: string, payload: unknown): void {
  for (const hear of [...(hearers.get(channel) ?? [])]) {
    try {
      hear(payload as never);
    } catch (error) {
      log.warn('[frame-report] a listener failed', channel, String(error).slice(0, 120));
    }
  }
}
