/**
 * The caret passes over page ends. The browser stops beside them, where there is no line to write in; from there the caret
 * goes on into the text, the way it was going.
 */
import { DOC_TAB_ATTR, PAGE_FILL_ATTR, PAGE_GAP_ATTR } from '#shared/documents/document-markup.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { isBlank, isTextLeafBlock } from '../../editing/session/text-hosts.ts';

export function installGapKeys(): void {
  let goesOn = false;
  document.addEventListener('keydown', ({ key }) => (goesOn = FORWARD.has(key)), true);
  document.addEventListener('pointerdown', () => (goesOn = false), true);
  document.addEventListener('selectionchange', () => leaveGap(goesOn));
}

/** Puts a caret that stands at a page end into the text before or behind it. */
function leaveGap(goesOn: boolean): void {
  const selection = getSelection();
  const around = selection?.isCollapsed ? selection.anchorNode : null;
  if (!(around instanceof Element) || !around.closest(`[${DOC_TAB_ATTR}]`)) return;
  const end = around.closest(ENDS);
  const left = end ? end.previousSibling : around.childNodes[selection!.anchorOffset - 1];
  const right = end ? end.nextSibling : around.childNodes[selection!.anchorOffset];
  if (!end && ![left, right].some((node) => node instanceof Element && node.matches(ENDS))) return;
  const before = authoredFrom(left, 'previousSibling');
  const behind = authoredFrom(right, 'nextSibling');
  if (behind && (goesOn || !before)) enter(behind, 'start');
  else if (before) enter(before, 'end');
}

function enter(block: Element, edge: 'start' | 'end'): void {
  const isStart = edge === 'start';
  const places = document.createTreeWalker(block, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) =>
    isPlace(node) ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_SKIP,
  );
  const place = (isPlace(block) ? block : isStart ? places.firstChild() : places.lastChild()) ?? block;
  const end = place instanceof Text ? place.length : place.childNodes.length;
  // Behind a picture, but before the break that holds an empty line open.
  getSelection()!.collapse(place, isStart ? 0 : end - Number(place.lastChild?.nodeName === 'BR'));
}

/** Words, or a line or cell that has none yet. */
function isPlace(node: Node): boolean {
  return node instanceof Text ? /\S/.test(node.data) : isTextLeafBlock(node as Element) && isBlank(node);
}

const FORWARD = new Set(['ArrowRight', 'ArrowDown', 'PageDown', 'Delete']);
const ENDS = `[${PAGE_GAP_ATTR}], [${PAGE_FILL_ATTR}]`;

function authoredFrom(start: Node | null | undefined, way: 'previousSibling' | 'nextSibling'): Element | null {
  for (let node: Node | null = start ?? null; node; node = node[way]) {
    if (node instanceof Element && !isOverlayElement(node)) return node;
  }
  return null;
}
