/**
 * Between two blocks, and in a table or list outside its cells and rows, the browser shows a caret but there is no line. What
 * is written or pasted there goes into the line beside it, or into a new one.
 */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { typing } from '../session/live-typing.ts';
import { appendToText, BESIDE_TEXT, INNER_BLOCKS, isBlank, isTextLeafBlock } from '../session/text-hosts.ts';

/** Whether the bare caret stands in the host without a line. */
export function isBesideLines(host: HTMLElement): boolean {
  return placeBesideLines(host) !== null;
}

/** Puts such a caret into a line; any other stays as it is. */
export function giveCaretLine(host: HTMLElement): void {
  const place = placeBesideLines(host);
  if (!place) return;
  const { holder, before, after } = place;
  const below = after && (holder.matches(PARTS_ONLY) ? firstLineIn(after) : lineItself(after));
  const above = before && (holder.matches(PARTS_ONLY) ? lastLineIn(before) : lineItself(before));
  const line = [below, above].find((each) => each && isBlank(each)) ?? below ?? above ?? newLine(place);
  const selection = getSelection()!;
  selection.selectAllChildren(line);
  if (line === above && !isBlank(line)) selection.collapseToEnd();
  else selection.collapse(line, 0);
}

/** The first line at or in an element; the element itself when it has none. */
export function firstLineIn(el: Element): Element {
  return isTextLeafBlock(el) ? el : (linesIn(el)[0] ?? el);
}

interface PlaceBesideLines {
  holder: HTMLElement;
  before: Element | null;
  after: Element | null;
}

/** These hold parts of their own and no words. */
const PARTS_ONLY = 'table, thead, tbody, tfoot, tr, ul, ol, dl';
const HOLDS_BLOCKS = 'section, article, main, aside, header, footer, div';

function placeBesideLines(host: HTMLElement): PlaceBesideLines | null {
  const selection = getSelection();
  const holder = selection?.anchorNode;
  if (!selection?.isCollapsed || !(holder instanceof HTMLElement) || !host.contains(holder)) return null;
  if (holder !== host && !holder.matches(`${PARTS_ONLY}, ${HOLDS_BLOCKS}`)) return null;
  const children = [...holder.childNodes];
  const before = children.slice(0, selection.anchorOffset).findLast(isInText) ?? null;
  const after = children.slice(selection.anchorOffset).find(isInText) ?? null;
  return children.some(isAuthored) && isPart(before) && isPart(after) ? { holder, before, after } : null;
}

/** Nothing, or a block: words that stand loose between blocks are a line. */
function isPart(node: Node | null): node is Element | null {
  return (
    node === null ||
    (node instanceof Element && node.matches(`${INNER_BLOCKS}, ${PARTS_ONLY}, li, td, th, caption`))
  );
}

/** Whether somebody has written it: no blank text between elements, and nothing of the editor. */
export function isAuthored(node: Node): boolean {
  return node instanceof Text ? /\S/.test(node.data) : node instanceof Element && !isOverlayElement(node);
}

function isInText(node: Node): boolean {
  return isAuthored(node) && !(node instanceof Element && node.matches(BESIDE_TEXT));
}

function lineItself(el: Element): Element | null {
  return isTextLeafBlock(el) && !el.matches('[contenteditable="false"]') ? el : null;
}

function linesIn(el: Element): Element[] {
  return [...el.querySelectorAll(TEXT_BLOCKS)].filter(
    (line) => isTextLeafBlock(line) || line.localName === 'li',
  );
}

function lastLineIn(el: Element): Element {
  return linesIn(el).at(-1) ?? el;
}

function newLine({ holder, after }: PlaceBesideLines): Element {
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  if (after) after.before(line);
  else appendToText(holder, line);
  typing?.prepare();
  return line;
}
