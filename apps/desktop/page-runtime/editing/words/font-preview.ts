/**
 * Shows the selected words in a font while the person is still choosing one. Nothing of it is an edit: it is taken away
 * before anything else happens to the text, and no markup that leaves the frame holds it.
 */

import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement, hooksOf, savedRange } from '../session/editing-state.ts';
import { rangeAtTextOffset, textOffsetAt } from '../session/text-offsets.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';

/** On a span that only shows a font. */
export const FONT_PREVIEW_ATTR = `${RUNTIME_ATTR_PREFIX}font-preview`;
/** The style that an element had before all of it was shown in a font. */
const FONT_WAS_ATTR = `${RUNTIME_ATTR_PREFIX}font-was`;

export const FONT_PREVIEW_COMMANDS: ToolbarCommands = {
  previewFont,
  revertFontPreview: () => void revertFontPreview(),
};

/** Whatever else the shell asks for is about the text as it is. Must run before the commands themselves are heard. */
export function installFontPreview(): void {
  onHostMessage('toolbar:action', ({ command }) => {
    if (!(command in FONT_PREVIEW_COMMANDS)) revertFontPreview();
  });
}

/** The caller takes the current preview away first. */
export function previewFontOnRange(range: Range, stack: string): void {
  if (range.collapsed) return;
  const common = range.commonAncestorContainer;
  const root = common instanceof Text ? common.parentElement! : (common as HTMLElement);
  const start = textOffsetAt(root, range.startContainer, range.startOffset) ?? 0;
  const end = textOffsetAt(root, range.endContainer, range.endOffset) ?? 0;
  const hadSelection = getSelection()?.isCollapsed === false;
  const spans = piecesOf(range, root).map(({ text, from, to }) => {
    if (to < text.length) text.splitText(to);
    const piece = from > 0 ? text.splitText(from) : text;
    const span = document.createElement('span');
    span.setAttribute(FONT_PREVIEW_ATTR, '');
    span.style.fontFamily = stack;
    piece.replaceWith(span);
    span.append(piece);
    return span;
  });
  if (!spans.length) return;
  shot = { root, start, end, spans, hadSelection };
  const last = spans.at(-1)!.firstChild!;
  if (hadSelection) getSelection()?.setBaseAndExtent(spans[0]!.firstChild!, 0, last, last.textContent!.length);
}

/** For an element that is selected as a whole. */
export function previewFontOnElement(el: HTMLElement, stack: string): void {
  const was = el.getAttribute('style');
  elementPreviews.push({ el, was });
  el.setAttribute(FONT_WAS_ATTR, was ?? '');
  el.style.fontFamily = stack;
}

/** Answers the range that was previewed, in the text as it is again. */
export function revertFontPreview(): Range | null {
  for (const { el, was } of elementPreviews.splice(0).reverse()) {
    if (!el.isConnected) continue;
    el.removeAttribute(FONT_WAS_ATTR);
    if (was === null) el.removeAttribute('style');
    else el.setAttribute('style', was);
  }
  const taken = shot;
  shot = null;
  if (!taken) return null;
  const { root, start, end, spans, hadSelection } = taken;
  // Whoever has turned to the text since goes on writing there.
  const isStillChosen = hadSelection && areChosen(spans);
  unwrap(spans);
  if (!root.isConnected) return null;
  try {
    const from = rangeAtTextOffset(root, start)!;
    const to = rangeAtTextOffset(root, end)!;
    const range = document.createRange();
    range.setStart(from.startContainer, from.startOffset);
    range.setEnd(to.startContainer, to.startOffset);
    if (isStillChosen) {
      const selection = getSelection();
      selection?.removeAllRanges();
      selection?.addRange(range.cloneRange());
    }
    return range;
  } catch {
    return null;
  }
}

/** Takes every preview out of a copy of the page that is about to leave the frame. */
export function unwrapFontPreview(root: ParentNode): void {
  unwrap(root.querySelectorAll(`[${FONT_PREVIEW_ATTR}]`));
  for (const el of root.querySelectorAll(`[${FONT_WAS_ATTR}]`)) {
    const was = el.getAttribute(FONT_WAS_ATTR);
    if (was) el.setAttribute('style', was);
    else el.removeAttribute('style');
    el.removeAttribute(FONT_WAS_ATTR);
  }
}

interface RangeShot {
  root: HTMLElement;
  start: number;
  end: number;
  spans: HTMLElement[];
  hadSelection: boolean;
}

let shot: RangeShot | null = null;
const elementPreviews: { el: HTMLElement; was: string | null }[] = [];

/** The selection, else the one from before the keyboard went to the shell, else the selected element. */
function previewFont({ value }: ToolbarAction): void {
  const previewed = revertFontPreview();
  if (!value) return;
  const selection = getSelection();
  const live = selection?.rangeCount && !selection.isCollapsed ? selection.getRangeAt(0) : null;
  const range = previewed ?? live ?? savedRange;
  // Words that were just typed are recorded as they were typed.
  if (editingElement) hooksOf(editingElement).__veskaruneCheckpointFlush?.();
  if (range && !range.collapsed && range.commonAncestorContainer.isConnected) previewFontOnRange(range, value);
  else if (selectedElement) previewFontOnElement(selectedElement as HTMLElement, value);
}

function piecesOf(range: Range, root: Node): { text: Text; from: number; to: number }[] {
  const pieces: { text: Text; from: number; to: number }[] = [];
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (!text.length || !range.intersectsNode(text)) continue;
    const from = text === range.startContainer ? range.startOffset : 0;
    const to = text === range.endContainer ? range.endOffset : text.length;
    if (to > from) pieces.push({ text, from, to });
  }
  return pieces;
}

/** They, and nothing else, are what the page has selected. */
function areChosen(spans: readonly HTMLElement[]): boolean {
  const selection = getSelection();
  if (!selection?.rangeCount) return false;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  const [first, last] = [spans[0]!.firstChild, spans.at(-1)!.firstChild];
  const isWhole = startOffset === 0 && endOffset === last?.textContent?.length;
  return isWhole && startContainer === first && endContainer === last;
}

function unwrap(spans: Iterable<Element>): void {
  const parents = new Set<Node>();
  const selection = getSelection();
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
  for (const span of spans) {
    if (!span.parentNode) continue;
    parents.add(span.parentNode);
    span.replaceWith(...span.childNodes);
  }
  // A text that is moved loses the caret; one that is joined to another keeps it.
  const isMoved = anchorNode !== selection?.anchorNode || focusNode !== selection?.focusNode;
  if (isMoved && anchorNode?.isConnected && focusNode?.isConnected)
    selection!.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
  for (const parent of parents) parent.normalize();
}
