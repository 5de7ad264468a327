/**
 * A page that arrives while the person types closes the running typing step, so that undo keeps both sides' words. With
 * a busy collaborator that would leave a step for every few letters: what was written without a pause is one step again.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';

/** Tells typing from pauses by the events of the page. */
export function watchTypingPauses(): void {
  document.removeEventListener('input', noteInput, true);
  document.addEventListener('input', noteInput, true);
}

/**
 * The person is in the middle of it, perhaps of a word. Whoever has gone to the history to take an earlier version isn't; who types on
 * after a press beside the page may still write through the shell.
 */
export function isTypingNow(): boolean {
  const hasLeft = wasHere && !document.hasFocus();
  return !hasLeft && performance.now() - lastInputAt <= PAUSE_MS;
}

/** Whoever takes a step back or does it again is in the middle of no word. */
export function endTypingNow(): void {
  lastInputAt = Number.NEGATIVE_INFINITY;
}

/** The person goes elsewhere: what they write there is another step. */
export function endTypingHere(): void {
  burst++;
}

/** The entry holds typing that was not finished when a page arrived. */
export function noteCutTyping(entry: UndoEntry): void {
  cutIn.set(entry, burst);
}

/** One step of a cut one and the one that goes on with it, or null when they do not belong together. */
export function joinCutTyping(cut: UndoEntry | undefined, next: UndoEntry): UndoEntry | null {
  if (!cut || cutIn.get(cut) !== burst || !isTyping(next)) return null;
  const operations = [...membersOf(cut)];
  for (const operation of membersOf(next)) {
    const last = operations.at(-1);
    const goesOn =
      last?.type === 'textEdit' &&
      operation.type === 'textEdit' &&
      last.elementId === operation.elementId &&
      last.newOuterHTML === operation.previousOuterHTML;
    if (goesOn) operations[operations.length - 1] = { ...operation, previousOuterHTML: last.previousOuterHTML };
    else operations.push(operation);
  }
  const generation = { __rg: cut.__rg };
  if (operations.length === 1) return { ...operations[0]!, ...generation };
  return { type: 'composite', timestamp: next.timestamp, operations, ...generation };
}

/** Typing steps have no label; everything that a person chooses has one. */
export function isTyping(entry: UndoEntry): boolean {
  if (entry.type === 'composite') return entry.label === undefined && entry.operations.some(isTyping);
  return entry.type === 'textEdit';
}

/** A longer pause than this ends what belongs together; typing makes a step of its own after the same time. */
export const PAUSE_MS = 1000;

let burst = 0;
let lastInputAt = Number.NEGATIVE_INFINITY;
/** Whether the page had the keyboard then. */
let wasHere = true;
const cutIn = new WeakMap<UndoEntry, number>();

function noteInput(): void {
  const now = performance.now();
  if (now - lastInputAt > PAUSE_MS) burst++;
  lastInputAt = now;
  wasHere = document.hasFocus();
}

function membersOf(entry: UndoEntry): readonly UndoEntry[] {
  return entry.type === 'composite' ? entry.operations : [entry];
}
