/**
 * What is selected before somebody writes or changes something, and behind it: that is selected again when it is taken back, or done again.
 * Each end is kept as a place in its line, and counts only as long as that line reads as it did then.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { deckShellOn } from '../frame/frame-state.ts';
import { getElementId } from '../identity/element-ids.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { PLACEHOLDER_ATTR } from '../operations/fit-wrappers.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { type CaretLine, lineAt, TEXT_BLOCK } from './history-caret.ts';
import { layers } from './layers.ts';

export function watchWrittenSelection(): void {
  for (const type of ['selectionchange', 'keydown', 'beforeinput']) document.addEventListener(type, note, true);
  document.addEventListener('input', noteWritten, true);
  for (const type of ['keydown', 'pointerdown']) document.addEventListener(type, settleLastStep, true);
}

/** The step holds what was written up to now. One that goes on with an `earlier` one began where that did. */
export function keepWrittenSelection(step: UndoEntry, earlier: UndoEntry | null): void {
  const ends = earlier ? kept.get(earlier)?.before : before.map(placeOf);
  if (ends) kept.set(step, { before: ends, after: selectedLines().map(placeOf), inHand: elementInHand() });
  last = step;
  beginToWrite();
}

/** A command may put the caret somewhere once its step is made: it stands there until the next press. */
export function settleLastStep(): void {
  const ends = last && kept.get(last);
  if (ends) {
    ends.after = selectedLines().map(placeOf);
    ends.inHand = elementInHand();
  }
  leaveLastStep();
}

/** The page is about to change by the history. */
export function leaveLastStep(): void {
  last = null;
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
    return line && wordsIn(line) === text ? layers.rangeAtTextOffset(line, at) : null;
  });
  return anchor && focus ? [anchor, focus] : null;
}

/** The id of the element that was selected as a whole behind the step. */
export function inHandBehind(step: UndoEntry): string | null {
  return kept.get(step)?.inHand ?? null;
}

/** The id of the element that is selected as a whole. */
export function elementInHand(): string | null {
  return selectedElement && !textEditing.editingElement() ? getElementId(selectedElement) : null;
}

/** The line with the caret on that side of the step. */
export function writtenLine(step: UndoEntry, side: 'before' | 'after'): HTMLElement | null {
  const id = kept.get(step)?.[side].at(-1)?.id;
  return id ? ((liveElementsByIds([id])[0] as HTMLElement | undefined) ?? null) : null;
}

/** The prompt of an empty box is none of its words. */
function wordsIn(line: Element): string {
  return line.closest(`[${PLACEHOLDER_ATTR}]`) ? '' : line.textContent;
}

interface Place {
  /** Of its line. */
  id: string | null;
  text: string;
  at: number;
}

/** Of each side both ends, or none. */
const kept = new WeakMap<UndoEntry, { before: Place[]; after: Place[]; inHand: string | null }>();
let before: CaretLine[] = [];
/** The newest step, until something else is pressed. */
let last: UndoEntry | null = null;
/** Something that no step holds yet. */
let hasWritten = false;

/** Fields and sliders in the text are played with, not written. */
function noteWritten({ target }: Event): void {
  if ((target as HTMLElement).isContentEditable) hasWritten = true;
}

function note(): void {
  if (!hasWritten) before = selectedLines();
}

/** Where nobody writes, nothing is selected. On a free page, what is typed goes into the words that were pressed. */
function selectedLines(): CaretLine[] {
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = getSelection() ?? {};
  const isPressed = !deckShellOn && anchorNode !== null && selectedElement?.contains(anchorNode ?? null);
  if (!textEditing.editingElement() && !isPressed) return [];
  const anchor = anchorNode ? writtenLineAt(anchorNode, anchorOffset) : null;
  const focus = focusNode ? writtenLineAt(focusNode, focusOffset) : null;
  return anchor && focus ? [anchor, focus] : [];
}

/**
 * Forms, shapes and free pages have words in more kinds of lines than a text. A link in a menu is written in by itself: what stands around it
 * is none of its line.
 */
function writtenLineAt(node: Node, offset: number): CaretLine | null {
  const line = lineAt(document.body, node, offset, `${TEXT_BLOCK}, label, legend, summary, button, div`);
  const el = textEditing.editingElement() ?? selectedElement;
  if (!line || !el || el === line.el || !line.el.contains(el) || !el.contains(node)) return line;
  return { el, text: el.textContent, at: layers.textOffsetAt(el, node, offset) ?? 0 };
}

/** By now the line has the name by which the step brings it back. */
function placeOf({ el, text, at }: CaretLine): Place {
  return { id: getElementId(el), text, at };
}
