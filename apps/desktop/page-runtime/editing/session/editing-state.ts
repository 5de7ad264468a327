/**
 * What the frame knows about writing: which element is open for typing, what it held at its last undo step,
 * and where the person's selection was before the keyboard went to the shell. At most one element is open.
 *
 * The session (`text-session`) opens and closes it. Others read these values and fold their own changes in
 * with the setters.
 */

/** The element open for typing. */
export let editingElement: HTMLElement | null = null;

/** Outer HTML of the editing element at its last undo step; empty when nothing is being edited. */
export let editingOriginalHTML = '';

/** Posts what was typed but not yet sent. Null when nothing is being edited. */
export let flushWritingNow: (() => void) | null = null;

/** The last selection that held something, for commands that come from the shell. */
export let savedRange: Range | null = null;

/** The last bare caret in editable text. */
export let savedCaretRange: Range | null = null;

/** Hooks that the editing element carries while it is open, as object properties. */
export interface EditingHooks {
  __veskaruneLiveStreamCleanup?: () => void;
  __veskaruneCheckpointFlush?: () => void;
  __veskaruneCheckpointCancel?: () => void;
}

export function setEditingElement(element: HTMLElement | null): void {
  editingElement = element;
}

/** A change that another undo step already holds moves this baseline, so that it is not recorded as typing too. */
export function setEditingOriginalHTML(html: string): void {
  editingOriginalHTML = html;
}

export function setFlushWritingNow(flush: (() => void) | null): void {
  flushWritingNow = flush;
}

export function setSavedRange(range: Range | null): void {
  savedRange = range;
}

export function setSavedCaretRange(range: Range | null): void {
  savedCaretRange = range;
}

/** The hooks of an element, typed. */
export function hooksOf(element: Element): EditingHooks {
  return element as Element & EditingHooks;
}
