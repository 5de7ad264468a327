/** Keeps the caret out of the lowest strip of the window while somebody types, where bars cover it. */
import { commandLetter } from '#shared/frame/command-letter.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

/** Height of the strip. */
export const CARET_CLEARANCE_PX = 96;
/** So long after a key press a caret that moves is being typed with. */
const TYPING_MS = 500;

/** The rectangle of a bare caret, or null. */
export function caretRect(selection: Selection | null): DOMRect | null {
  if (selection?.rangeCount !== 1 || !selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  const drawn = [...range.getClientRects()].at(-1);
  if (drawn) return drawn;
  // An empty block draws no caret of its own: its line break stands for it. Between two blocks there is no line.
  const { startContainer: node, startOffset } = range;
  const line = node.childNodes[startOffset] ?? node.childNodes[startOffset - 1];
  const isLine = node instanceof Element && (!line || line instanceof HTMLBRElement);
  const box = isLine ? node.getBoundingClientRect() : null;
  return box?.height ? box : null;
}

/** `scrollBy` gets how far the caret reaches into the strip. Answers how to stop. */
export function armCaretClearance(
  doc: Document,
  isTyping: () => boolean,
  scrollBy: (pixels: number) => void,
  clearance = CARET_CLEARANCE_PX,
): () => void {
  const view = doc.defaultView;
  if (!view) return () => {};
  let pressedAt = Number.NEGATIVE_INFINITY;
  let frame = 0;

  const onKey = (event: KeyboardEvent) => {
    const writes = event.key === 'Enter' || commandLetter(event) === 'v';
    if (!event.metaKey || writes) pressedAt = view.performance.now();
  };
  const check = () => {
    frame = 0;
    try {
      if (view.performance.now() - pressedAt > TYPING_MS || !isTyping()) return;
      if (doc.activeElement?.closest(`input, textarea, select, [${OVERLAY_ATTR}]`)) return;
      const caret = caretRect(doc.getSelection());
      const covered = caret ? caret.bottom - (view.innerHeight - clearance) : 0;
      if (covered > 0) scrollBy(covered);
    } catch (error) {
      console.warn('[caret-clearance] check failed', String((error as Error)?.message ?? error).slice(0, 120));
    }
  };
  const schedule = () => {
    frame ||= view.requestAnimationFrame(check);
  };

  view.addEventListener('keydown', onKey, true);
  doc.addEventListener('selectionchange', schedule);
  doc.addEventListener('input', schedule, true);
  return () => {
    view.removeEventListener('keydown', onKey, true);
    doc.removeEventListener('selectionchange', schedule);
    doc.removeEventListener('input', schedule, true);
    view.cancelAnimationFrame(frame);
  };
}
