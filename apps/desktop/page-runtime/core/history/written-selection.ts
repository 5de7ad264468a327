/**
 * What is selected before somebody writes, and behind it: that is selected again when it is taken back, or done again. Each end is kept as a
 * place in its line, and counts only as long as that line reads as it did then.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { getElementId } from '../identity/element-ids.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { type CaretLine, lineAt } from './history-caret.ts';
import { layers } from './layers.ts';

export function watchWrittenSelection(): void {
  for (const type of ['selectionchange', 'keydown', 'beforeinput']) document.addEventListener(type, note, true);
  document.addEventListener('input', noteWritten, true);
}

/** The step holds what was written up to now. One that goes on with an `earlier` one began where that did. */
export function keepWrittenSelection(step: UndoEntry, earlier: UndoEntry | null): void {
  const ends = earlier ? kept.get(earlier)?.before : hasWritten && before.map(placeOf);
  if (ends) kept.set(step, { before: ends, after: selectedLines().map(placeOf) });
  beginToWrite();
}

/** Runs a change that is as good as written: a paste or a cut. What was typed before it is a step already. */
export function asWritten<T>(change: () => T): T {
  beginToWrite();
  hasWritten = true;
  try {
    return change();
  } finally {
    beginToWrite();
  }
}

/** What is written from now on is something new. */
export function beginToWrite(): void {
  hasWritten = false;
  note();
}

/** Its two ends, the caret's last. Null where it isn't known, or others have written since. */
export function writtenSelection(step: UndoEntry, side: 'before' | 'after'): [Range, Range] | null {
  const [anchor, focus] = (kept.get(step)?.[side] ?? []).map(({ id, text, at }) => {
    const line = id ? liveElementsByIds([id])[0] : undefined;
    return line?.textContent === text ? layers.rangeAtTextOffset(line, at) : null;
  });
  return anchor && focus ? [anchor, focus] : null;
}

interface Place {
  /** Of its line. */
  id: string | null;
  text: string;
  at: number;
}

/** Of each side both ends, or none. */
const kept = new WeakMap<UndoEntry, { before: Place[]; after: Place[] }>();
let before: CaretLine[] = [];
/** Something that no step holds yet. */
let hasWritten = false;

/** Fields and sliders in the text are played with, not written. */
function noteWritten({ target }: Event): void {
  if ((target as HTMLElement).isContentEditable) hasWritten = true;
}

function note(): void {
  if (!hasWritten) before = selectedLines();
}

function selectedLines(): CaretLine[] {
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = getSelection() ?? {};
  const anchor = anchorNode ? lineAt(document.body, anchorNode, anchorOffset) : null;
  const focus = focusNode ? lineAt(document.body, focusNode, focusOffset) : null;
  return anchor && focus ? [anchor, focus] : [];
}

/** By now the line has the name by which the step brings it back. */
function placeOf({ el, text, at }: CaretLine): Place {
  return { id: getElementId(el), text, at };
}
