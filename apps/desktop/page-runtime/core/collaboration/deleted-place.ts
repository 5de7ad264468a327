/**
 * Others delete the slide, tab or box in which the person's caret rests. Nothing has the keyboard then, and what they type next would go
 * nowhere. So the place comes back with the next letter, as it does when it is deleted in the middle of a word. Whoever presses somewhere
 * else, or waits for longer, has seen that it is gone.
 *
 * Where only the line is gone, the caret stands in front of somebody's words. What is typed there next gets a line of its own.
 */
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { __EDITOR_READONLY } from '../frame/frame-state.ts';
import { isPageAwaited } from '../history/awaited-page.ts';
import { ON_STAGE_ATTR } from '../history/page-snapshot.ts';
import { generateVeskaruneId } from '../identity/element-ids.ts';
import { writeAt } from '../input/write-at.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { placeCaretAtTextOffset } from './caret-places.ts';
import { elementKeyFns } from './element-keys.ts';
import { wordsAround } from './joined-typing.ts';
import { reportReturned } from './orphaned-typing.ts';

interface CaretPlace {
  node: Node;
  offset: number;
}

export interface TypingPlace {
  /** What is open for typing. */
  text: HTMLElement;
  caret: CaretPlace;
  /** The line that holds the caret. */
  line: HTMLElement | null;
}

export function installDeletedPlaces(): void {
  const forget = () => {
    goOn = null;
  };
  document.addEventListener('keydown', onKey, true);
  document.addEventListener('pointerdown', forget, true);
  addEventListener('blur', ({ target }) => target === window && forget());
}

/** Where the person is typing; null when they are busy elsewhere. A sheet has ways of its own. */
export function typingPlace(): TypingPlace | null {
  const [text, caret] = [textEditing.editingElement(), caretPlace()];
  if (!text || !caret || !text.contains(caret.node) || !document.hasFocus()) return null;
  return text.closest('[data-lx-sheet-tab]')
    ? null
    : { text, caret, line: textEditing.nearestListBlock(caret.node) };
}

/** They were there when a newer version of the page came, which has made these changes. */
export function noteDeletedPlace(was: TypingPlace | null, changes: readonly MutationRecord[]): void {
  // What a step of their own takes away is meant to be gone.
  if (!was || isPageAwaited()) return;
  const { text, line } = was;
  const isOver = !textEditing.editingElement();
  const isLineGone = !isOver && line && !line.isConnected && !find(document, keyOf(line) ?? '');
  if (!isOver && !isLineGone) return;
  let gone = isOver ? text : line!;
  while (gone.parentElement) gone = gone.parentElement;
  const around = changes.findLast(({ removedNodes }) => [...removedNodes].includes(gone));
  // A cell alone would move those behind it.
  if (!around || gone.matches('td, th')) return;
  seenAt = performance.now() + SEEN_WITHIN_MS;
  if (isOver) goOn = () => bringBack(was, gone, around);
  const caret = caretPlace();
  if (gone !== line || isOver || !caret || hasTakenIn(caret, line)) return;
  goOn = () => {
    const now = caretPlace();
    if (now?.node === caret.node && now.offset === caret.offset) beginLine(line, around);
  };
}

const SEEN_WITHIN_MS = 10_000;
const WITHOUT_EFFECT = /^(?:Shift|Alt|AltGraph|CapsLock)$/;

const { keyOf, find } = elementKeyFns(ELEMENT_ID_ATTRS);

/** What the next letter does first. */
let goOn: (() => void) | null = null;
/** From then on, the person knows that the place is gone. */
let seenAt = 0;

function onKey(event: KeyboardEvent): void {
  if (!goOn || WITHOUT_EFFECT.test(event.key)) return;
  const isCommand = (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState('AltGraph');
  // An input method has the letter for itself, and "é" can take two keys.
  const writes = !isCommand && (event.key.length === 1 || /^(?:Process|Dead)$/.test(event.key));
  if (writes && !__EDITOR_READONLY && performance.now() < seenAt) goOn();
  goOn = null;
}

function caretPlace(): CaretPlace | null {
  const selection = document.getSelection();
  return selection?.focusNode ? { node: selection.focusNode, offset: selection.focusOffset } : null;
}

/** Others have only joined the line to another one, or left its words beside all lines, and the caret went along. */
function hasTakenIn({ node }: CaretPlace, { textContent }: HTMLElement): boolean {
  // Between two lines.
  if (!(node instanceof Text)) return false;
  const [now, words] = [textEditing.nearestListBlock(node), textContent.trim()];
  if (!now) return true;
  return wordsAround(now)?.before !== '' || (words !== '' && now.textContent.includes(words));
}

function bringBack({ text, caret }: TypingPlace, gone: HTMLElement, around: MutationRecord): void {
  if (document.activeElement !== document.body || selectedElement !== null) return;
  const key = keyOf(text);
  // They may only have moved it, or have put it back.
  const there = ((key && find(document, key)) || text) as HTMLElement;
  if (there === text) {
    gone.removeAttribute(ON_STAGE_ATTR);
    if (!putIn(gone, around)) return;
    reportReturned(gone);
  }
  canvas.stagePartOf(there);
  textEditing.startTextEditing(there, { quiet: true, keepCaret: true });
  writeAt(there);
  const before = document.createRange();
  before.setStart(text, 0);
  before.setEnd(caret.node, caret.offset);
  placeCaretAtTextOffset(there, before.toString().length);
}

/** It looks like the one that is gone. */
function beginLine(gone: HTMLElement, around: MutationRecord): void {
  const line = gone.cloneNode() as HTMLElement;
  line.setAttribute(ELEMENT_ID_ATTR, generateVeskaruneId());
  line.append(document.createElement('br'));
  if (putIn(line, around)) document.getSelection()?.collapse(line, 0);
}

/** False when nothing is left of what stood around it. */
function putIn(el: HTMLElement, { previousSibling, nextSibling, target }: MutationRecord): boolean {
  if (previousSibling?.isConnected) (previousSibling as ChildNode).after(el);
  else if (nextSibling?.isConnected) (nextSibling as ChildNode).before(el);
  else if (target.isConnected) target.appendChild(el);
  else return false;
  return true;
}
