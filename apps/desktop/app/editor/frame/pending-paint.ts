// A change that reached the frame's handle before the frame was ready. There is one place for it: a newer one
// takes the place of an older one, and the pane paints it as soon as the frame reports that it is ready.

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

/**
 * A streamed page is out of date once nothing writes it any more, or once the page's content has been replaced
 * since. Edits of elements never are.
 */
export function queuedPaintIsStale(
  paint: PendingPaint,
  now: { streaming: boolean; currentVersion: number },
): boolean {
  return paint.kind === 'streamPatch' && (!now.streaming || paint.atVersion !== now.currentVersion);
}
