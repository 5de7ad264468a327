// What the rest of the shell can ask of the open page's frame. The handle is there while the editor is on screen.
import type { ElementEdit } from './pending-paint.ts';

export interface HtmlViewerHandle {
  /** Shows a page that is being written. False when this frame cannot be painted from outside. */
  streamPatch(html: string): boolean;
  reload(): void;

  applyEdit(cssSelector: string, newHtml: string, sessionId: string): void;
  applyMultiEdits(edits: ElementEdit[], sessionId: string): void;
  applyRangeEdit(range: unknown, html: string, sessionId: string): void;
  /** Ends an AI edit and gives its element back to the person. */
  finalizeAIEdit(sessionId: string): void;
  /** Puts the element back as it was before the AI edit. */
  cancelAIEdit(sessionId: string): void;
  /** Settles once the element is held for this session; fails when another session holds it. */
  acquireLock(cssSelector: string, sessionId: string): Promise<void>;
  releaseLock(sessionId: string): void;

  enterMultiSelectMode(): void;
  exitMultiSelectMode(): void;
  enterLassoSelectMode(): void;
  clearSelection(): void;
  setMobileEditing(engaged: boolean): void;

  setCommentPanelOpen(open: boolean): void;
  refreshCommentPanel(open: boolean): void;
  scrollToCommentElement(elementId: string): void;
  pulseCommentElement(elementId: string): void;

  /** The element as it is in the frame now. */
  requestFreshContext(selector: string): Promise<unknown>;
  autoLoop(op: string, payload: unknown): Promise<unknown>;
}
