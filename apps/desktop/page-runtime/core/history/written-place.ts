/**
 * Outside documents an undo closes the element that is being written in, and may replace or remove it. What is typed next
 * must still go somewhere: the element is opened again, with the caret where its text has changed.
 */

import { __IS_TOUCH, deckShellOn, docShellOn } from '../frame/frame-state.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { writeAt } from '../input/write-at.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { type CaretLine, lineAt, placeInLine, TEXT_BLOCK } from './history-caret.ts';
import { layers } from './layers.ts';
import { endOfChange, textPieces } from './text-pieces.ts';

export interface WrittenPlace {
  /** The open element, and the block before it, to which the caret goes when the step takes the open one away. */
  places: { id: string; text: string; pieces: string[]; caret: number }[];
  /** Of an open element with several. */
  line: CaretLine | null;
}

/** To be asked while the element is still open. Null in a document, whose caret has a record of its own. */
export function captureWrittenPlace(): WrittenPlace | null {
  const el = docShellOn ? null : textEditing.editingElement();
  if (!el) return null;
  const { focusNode, focusOffset } = getSelection() ?? {};
  const focus = focusNode && el.contains(focusNode) ? focusNode : null;
  const caret = focus && layers.textOffsetAt(el, focus, focusOffset ?? 0);
  const before = el.previousElementSibling;
  return {
    places: [placeIn(el, caret), ...(before?.matches(TEXT_BLOCK) ? [placeIn(before, null)] : [])],
    line: focus && lineAt(el, focus, focusOffset ?? 0),
  };
}

/**
 * `known` is what was selected on this side of the step, where that is known: its two ends, the caret's last, in its `line`. `inHand` is the id
 * of an element that was selected as a whole. What is typed next goes into it.
 */
export function reopenWrittenPlace(
  written: WrittenPlace | null,
  known: [Range, Range] | null,
  line: HTMLElement | null,
  inHand: string | null,
): void {
  if (docShellOn || textEditing.editingElement()) return;
  // Whoever has a box in hand isn't writing, and on a phone, the keys would come up.
  const hasOther = __IS_TOUCH || selectedElement?.isConnected || multiSelectedElements.length > 0;
  const isFree = written !== null || !hasOther;
  const [held] = inHand && isFree && !written ? liveElementsByIds([inHand]) : [];
  const isMeant = !held || (!deckShellOn && held.contains(known?.[1].startContainer ?? null));
  if (known && line && isFree && isMeant && openAt(line, known)) return;
  if (held) selectElementForEdit(held);
  for (const { id, text, pieces, caret } of written?.places ?? []) {
    const el = liveElementsByIds([id])[0];
    if (!(el instanceof HTMLElement)) continue;
    const now = el.textContent;
    const at = endOfChange(pieces, textPieces(el), caret) ?? caret;
    textEditing.startTextEditing(el, { keepCaret: true });
    if (textEditing.editingElement() !== el) return;
    writeAt(el);
    const place = layers.rangeAtTextOffset(el, Math.min(at, now.length));
    const range = (place && placeInLine(written!.line, place, now === text)) ?? place;
    getSelection()?.collapse(range?.startContainer ?? el, range?.startOffset ?? 0);
    return;
  }
}

function openAt(line: HTMLElement, [start, end]: [Range, Range]): boolean {
  const { startContainer: node, startOffset: offset } = end;
  const host = canvas.deckTextBodyFor(line);
  textEditing.startTextEditing(host, { keepCaret: true });
  if (textEditing.editingElement() !== host) return false;
  writeAt(host);
  const anchor = host.contains(start.startContainer) ? start : end;
  // A prompt goes as its box is opened.
  if (node.isConnected)
    getSelection()?.setBaseAndExtent(anchor.startContainer, anchor.startOffset, node, offset);
  else getSelection()?.collapse(line, 0);
  return true;
}

function placeIn(el: Element, caret: number | null) {
  const text = el.textContent;
  return { id: getOrAssignElementId(el), text, pieces: textPieces(el), caret: caret ?? text.length };
}
