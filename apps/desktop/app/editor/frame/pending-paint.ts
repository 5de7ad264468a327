// A change that reached the frame's handle before the frame was ready. There is one place for it: a newer one takes
// the place of an older one, and the pane paints it as soon as the frame reports that it is ready.
import { createLogger } from '../../core/log/logger.ts';
import { reachableDocument } from './frame-reveal.ts';
import { type FrameTarget, sendToFrame } from './frame-target.ts';

export type PendingPaint =
  | { kind: 'streamPatch'; html: string; atVersion: number }
  | { kind: 'applyEdit'; cssSelector: string; newHtml: string; sessionId: string }
  | { kind: 'applyMultiEdits'; edits: ElementEdit[]; sessionId: string };

export interface ElementEdit {
  cssSelector: string;
  newHtml: string;
}

/** What the pane and the frame's handle share: the paint that waits, and whether the frame can take one. */
export interface FrameReadiness {
  ready: boolean;
  paint: PendingPaint | null;
}

/** Whether an AI run writes the page, and the version of its content. */
export interface PaintMoment {
  streaming: boolean;
  currentVersion: number;
}

const log = createLogger('frame');

/**
 * A streamed page is out of date once nothing writes it any more, or once the page's content has been replaced
 * since. Edits of elements never are.
 */
export function queuedPaintIsStale(paint: PendingPaint, now: PaintMoment): boolean {
  return paint.kind === 'streamPatch' && (!now.streaming || paint.atVersion !== now.currentVersion);
}

/** The frame is ready: it gets the paint that waited for it. */
export function replayPaint(frame: FrameTarget, readiness: FrameReadiness, now: PaintMoment): void {
  readiness.ready = true;
  const { paint } = readiness;
  readiness.paint = null;
  if (!paint) return;
  if (queuedPaintIsStale(paint, now)) {
    if (log.isEnabled('debug')) log.debug('[ai-paint-flush] dropped a superseded stream frame', now);
    return;
  }
  try {
    paintNow(frame, paint);
  } catch (error) {
    log.warn('[ai-paint-flush] failed to replay queued paint', (error as Error).message);
  }
}

export function sendMultiEdits(frame: Element | null, edits: ElementEdit[], sessionId: string): void {
  const named = edits.map(({ cssSelector, newHtml }) => ({ selector: cssSelector, newHtml }));
  sendToFrame(frame, 'apply-ai-edit-multi', { edits: named, sessionId });
}

function paintNow(frame: FrameTarget, paint: PendingPaint): void {
  if (paint.kind === 'applyEdit') {
    const { cssSelector, newHtml, sessionId } = paint;
    frame.send('apply-ai-edit', { cssSelector, newHtml, sessionId });
  } else if (paint.kind === 'applyMultiEdits') {
    sendMultiEdits(frame, paint.edits, paint.sessionId);
  } else {
    const doc = reachableDocument(frame);
    doc?.open();
    doc?.write(paint.html);
    doc?.close();
  }
}
