// What the rest of the shell can ask of the open page's frame. The handle is there while the editor is on screen.

import type { AiTextRange } from '#shared/frame/ai-edit.ts';
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import { createFrameRequests, type FrameRequests, lockRequestId, requestId } from './frame-requests.ts';
import { reachableDocument } from './frame-reveal.ts';
import { type FrameTarget, sendToFrame } from './frame-target.ts';
import { type ElementEdit, type FrameReadiness, type PendingPaint, sendMultiEdits } from './pending-paint.ts';

export interface HtmlViewerHandle {
  /** Shows a page that is being written. False when this frame cannot be painted from outside. */
  streamPatch(html: string): boolean;
  reload(): void;

  applyEdit(cssSelector: string, newHtml: string, sessionId: string): void;
  applyMultiEdits(edits: ElementEdit[], sessionId: string): void;
  applyRangeEdit(range: AiTextRange, html: string, sessionId: string): void;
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

  /** The element as it is in the frame now; null when the selector finds nothing. */
  requestFreshContext(selector: string): Promise<ElementSelectionDTO | null>;
  /** Asks the page about itself; fails with the frame's own words. */
  autoLoop(op: string, payload?: unknown): Promise<unknown>;
}

export interface HandleDeps {
  frame(): FrameTarget | null;
  readiness: FrameReadiness;
  /** The version of the page's content, raised when it is replaced from outside the frame. */
  contentVersion(): number;
  requests?: FrameRequests;
}

const CONTEXT_MS = 5000;
const LOCK_MS = 5000;
const AUTO_LOOP_MS = 120_000;
/** Someone this near to the end of a page follows it as it grows. */
export const FOLLOWS_BOTTOM_PX = 48;

export function createHtmlViewerHandle(deps: HandleDeps): HtmlViewerHandle {
  const { frame, readiness, requests = createFrameRequests() } = deps;
  const keep = (paint: PendingPaint) => {
    readiness.paint = paint;
  };
  return {
    streamPatch(html) {
      const target = frame();
      if (!target || !readiness.ready) {
        keep({ kind: 'streamPatch', html, atVersion: deps.contentVersion() });
        return true;
      }
      return repaint(target, html);
    },
    reload() {
      const target = frame();
      if (!target) return;
      const src = target.movedTo ?? target.src;
      target.src = 'about:blank';
      target.src = src;
    },

    applyEdit(cssSelector, newHtml, sessionId) {
      if (!frame() || !readiness.ready) keep({ kind: 'applyEdit', cssSelector, newHtml, sessionId });
      else sendToFrame(frame(), 'apply-ai-edit', { cssSelector, newHtml, sessionId });
    },
    applyMultiEdits(edits, sessionId) {
      if (!frame() || !readiness.ready) keep({ kind: 'applyMultiEdits', edits, sessionId });
      else sendMultiEdits(frame(), edits, sessionId);
    },
    applyRangeEdit: (range, html, sessionId) =>
      sendToFrame(frame(), 'apply-ai-range-edit', { sessionId, range, html }),
    finalizeAIEdit: (sessionId) => sendToFrame(frame(), 'apply-ai-edit-done', { sessionId }),
    cancelAIEdit: (sessionId) => sendToFrame(frame(), 'cancel-ai-edit', { sessionId }),
    releaseLock: (sessionId) => sendToFrame(frame(), 'ai-lock:release', { sessionId }),
    async acquireLock(selector, sessionId) {
      const target = frame();
      if (!target) throw new Error('No webview');
      const id = lockRequestId(sessionId);
      const timeoutText = 'Lock acquisition timed out';
      try {
        await requests.open(id, LOCK_MS, timeoutText, () =>
          target.send('acquire-ai-lock', { selector, sessionId }),
        );
      } catch (error) {
        // The frame may still take the lock, and nobody would ever give it back.
        if ((error as Error).message === timeoutText) sendToFrame(target, 'ai-lock:release', { sessionId });
        throw error;
      }
    },

    enterMultiSelectMode: () => sendToFrame(frame(), 'multi-select:enter'),
    exitMultiSelectMode: () => sendToFrame(frame(), 'multi-select:exit'),
    enterLassoSelectMode: () => sendToFrame(frame(), 'lasso-select:enter'),
    clearSelection: () => sendToFrame(frame(), 'selection:clear'),
    setMobileEditing: (engaged) => sendToFrame(frame(), 'mobile-editing:set', { engaged }),

    setCommentPanelOpen: (open) => sendToFrame(frame(), 'comment:set-panel-open', open),
    refreshCommentPanel: (open) => {
      if (open) sendToFrame(frame(), 'comment:set-panel-open', true);
    },
    scrollToCommentElement: (id) => sendToFrame(frame(), 'comment:scroll-to-element', id),
    pulseCommentElement: (id) => sendToFrame(frame(), 'comment:pulse-element', id),

    async requestFreshContext(selector) {
      const target = frame();
      if (!target) throw new Error('No webview');
      const id = requestId('ctx');
      return requests.open(id, CONTEXT_MS, 'Fresh context request timed out', () =>
        target.send('get-fresh-context', { selector, requestId: id }),
      );
    },
    async autoLoop(op, payload) {
      const target = frame();
      if (!target) throw new Error('No preview frame');
      if (!target.contentWindow) throw new Error('No preview frame channel');
      const id = requestId('al');
      return requests.open(id, AUTO_LOOP_MS, `Auto-loop "${op}" timed out`, () =>
        target.send('autoloop:cmd', { requestId: id, op, payload }),
      );
    },
  };
}

/** Writes a whole page into a frame of the shell's own origin, and keeps the reader's place. */
function repaint(frame: HTMLIFrameElement, html: string): boolean {
  const doc = reachableDocument(frame);
  const view = frame.contentWindow;
  if (!doc || !view) return false;
  try {
    const root = doc.documentElement;
    const held = view.scrollY || root?.scrollTop || 0;
    const height = view.innerHeight || root?.clientHeight || 0;
    const follows = !root || held + height >= root.scrollHeight - FOLLOWS_BOTTOM_PX;
    doc.open();
    doc.write(html);
    doc.close();
    view.scrollTo(0, follows ? doc.documentElement.scrollHeight : held);
    return true;
  } catch {
    return false;
  }
}
