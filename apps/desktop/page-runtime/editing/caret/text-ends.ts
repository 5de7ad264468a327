/**
 * Where the keys of the caret end. The browser would lead them on from the text into the header and the footer of its pages,
 * and whoever writes on would write there, on every page. Ctrl+Home and Ctrl+End lead to the ends of the text.
 */
import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR, FOOTNOTES_ATTR } from '#shared/documents/document-markup.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { besideIt, elementOf } from '../../core/frame/runtime-chrome.ts';
import { showCaret } from '../clipboard/place-pasted.ts';
import { BESIDE_TEXT, DOC_TAB } from '../session/text-hosts.ts';
import { startTextEditing } from '../session/text-session.ts';
import { textAround, wholeText } from './whole-text.ts';

/** With Shift, everything up to there is selected. Answers whether the press was handled. */
export function textEndKey(event: KeyboardEvent, host: HTMLElement): boolean {
  if (!host.matches(DOC_TAB)) return false;
  const end = endAsked(event);
  return end ? leadToEnd(end, event.shiftKey, host) : staysInText(event, host);
}

/** The same where the text isn't open yet. */
export function goToTextEnd(event: KeyboardEvent, tab: HTMLElement): boolean {
  const end = event.shiftKey ? null : endAsked(event);
  const text = end && wholeText(tab);
  if (!text) return false;
  startTextEditing(tab);
  text.collapse(end === 'first');
  getSelection()?.collapse(text.startContainer, text.startOffset);
  showCaret();
  return true;
}

function leadToEnd(end: 'first' | 'last', isSelecting: boolean, host: HTMLElement): boolean {
  const selection = getSelection();
  const hasMargins = host.querySelector(`:scope > :is(${BESIDE_TEXT})`) !== null;
  // The notes stand below the text: whoever has written one goes on from there.
  const isInNotes = elementOf(selection?.focusNode)?.closest(`[${FOOTNOTES_ATTR}]`) != null;
  const from = isInNotes && !isSelecting ? host : (selection?.focusNode ?? null);
  const text = hasMargins ? textAround(from, host) : null;
  if (!selection || !text) return false;
  const [node, offset] =
    end === 'first' ? [text.startContainer, text.startOffset] : [text.endContainer, text.endOffset];
  if (isSelecting) selection.extend(node, offset);
  else selection.collapse(node, offset);
  showCaret();
  return true;
}

function endAsked({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): 'first' | 'last' | null {
  const isApple = isAppleSystem(navigator);
  if (altKey || (isApple ? !metaKey || ctrlKey : !ctrlKey || metaKey)) return null;
  if (key === (isApple ? 'ArrowUp' : 'Home')) return 'first';
  return key === (isApple ? 'ArrowDown' : 'End') ? 'last' : null;
}

/** In the block beside a header or footer, the caret goes as the browser has it, but not in there. */
function staysInText({ key, shiftKey, ctrlKey, metaKey, altKey }: KeyboardEvent, host: HTMLElement): boolean {
  const way = WAYS[key];
  const selection = getSelection();
  if (!way || ctrlKey || metaKey || altKey || !selection?.focusNode) return false;
  let block = elementOf(selection.focusNode);
  while (block && block.parentElement !== host) block = block.parentElement;
  if (!block || block.matches(HEADS)) return false;
  const isBeside = (['previousElementSibling', 'nextElementSibling'] as const).some((side) =>
    besideIt(block, side)?.matches(HEADS),
  );
  if (!isBeside) return false;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  selection.modify(shiftKey ? 'extend' : 'move', ...way);
  if (entersMargin(focusNode, selection.focusNode))
    selection.setBaseAndExtent(
      ...(shiftKey ? ([anchorNode!, anchorOffset] as const) : ([focusNode, focusOffset] as const)),
      focusNode,
      focusOffset,
    );
  showCaret();
  return true;
}

/** Whether a step has led into a header or footer. */
export function entersMargin(from: Node | null, to: Node | null): boolean {
  const head = elementOf(to)?.closest(HEADS);
  return head != null && !head.contains(from);
}

const HEADS = `[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`;
const WAYS: Readonly<Record<string, [direction: string, by: string]>> = {
  ArrowDown: ['forward', 'line'],
  ArrowUp: ['backward', 'line'],
  ArrowLeft: ['left', 'character'],
  ArrowRight: ['right', 'character'],
};
