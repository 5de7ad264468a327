/** Which blocks a command is about: those that the selection touches, or the one that a menu was opened on. */
import { FIT_WRAPPER_ATTR } from '#shared/page/editor-marks.ts';
import { elementOf, isOverlayElement, isRuntimeWrapper } from '../../core/frame/runtime-chrome.ts';
import { toldElement } from '../../core/identity/told-selectors.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement, savedRange } from '../session/editing-state.ts';
import { BESIDE_TEXT, INNER_BLOCKS, isBlank, isCaretTextHost, isTextLeafBlock } from '../session/text-hosts.ts';
import { nodesIn, type RangeEnds } from './range-nodes.ts';

/** The blocks that hold words, which most tools of a document work on. */
export const TEXT_BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre, td, th, figcaption, dd, dt';

const LIST_BLOCKS = new Set(
  'p div h1 h2 h3 h4 h5 h6 blockquote aside li section article td th figcaption dd dt'.split(' '),
);
const BOX_TEXT_BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, blockquote';

/** The nearest block at or above a node, below the body. */
export function nearestListBlock(node: Node | null): HTMLElement | null {
  for (let at = elementOf(node); at && at !== at.ownerDocument.body; at = at.parentElement) {
    if (LIST_BLOCKS.has(at.localName) && !isOverlayElement(at)) return at as HTMLElement;
  }
  return null;
}

/** The blocks that a block command acts on, in document order. */
export function blocksForBlockCommand(): HTMLElement[] {
  const selection = getSelection();
  if (!editingElement || !isCaretTextHost(editingElement)) {
    if (!editingElement && selectedElement?.matches('ul, ol')) return [selectedElement as HTMLElement];
    const block = blockAt(editingElement ?? selectedElement ?? selection?.anchorNode ?? null);
    if (!block) return [];
    const box = slideBoxOf(block);
    return box ? boxTextBlocks(box) : withoutHosts([block]);
  }
  const range = selection?.rangeCount ? selection.getRangeAt(0) : savedRange;
  if (!range) return [];
  const touched = range.collapsed ? [] : blocksInRange(range, editingElement);
  if (touched.length) return touched;
  const block = blockAt(range.startContainer);
  return block && editingElement.contains(block) ? withoutHosts([block]) : [];
}

function blockAt(node: Node | null): HTMLElement | null {
  return elementOf(node)?.closest<HTMLElement>('pre') ?? nearestListBlock(node);
}

/** The first of them, without a look at the others: a whole book may be selected. */
export function firstBlockForCommand(): HTMLElement | undefined {
  const selection = getSelection();
  const range = selection?.rangeCount && !selection.isCollapsed ? selection.getRangeAt(0) : null;
  if (range && editingElement && isCaretTextHost(editingElement)) {
    const { startContainer, startOffset, endContainer } = range;
    let child = elementOf(startContainer);
    while (child && child.parentElement !== editingElement) child = child.parentElement;
    if (child && !child.contains(endContainer)) {
      const end = { endContainer: child, endOffset: child.childNodes.length };
      const [first] = blocksInRange({ startContainer, startOffset, ...end }, editingElement);
      if (first) return first;
    }
  }
  return blocksForBlockCommand()[0];
}

/** The text blocks of a slide's text box. Loose words are put into a paragraph first. */
export function boxTextBlocks(box: HTMLElement): HTMLElement[] {
  const content = box.querySelector<HTMLElement>(`[${FIT_WRAPPER_ATTR}]`) ?? box;
  const blocks = leaves([...content.querySelectorAll<HTMLElement>(BOX_TEXT_BLOCKS)].filter(isAuthored));
  if (blocks.length || isBlank(content)) return blocks;
  // Code and divisions hold their words themselves; no paragraph can stand around them.
  const others = [...content.querySelectorAll<HTMLElement>(INNER_BLOCKS)].filter(isAuthored);
  if (others.length) return others.filter((block) => isTextLeafBlock(block) && !isBlank(block));
  const line = document.createElement('p');
  line.append(...[...content.childNodes].filter((node) => !isOverlayElement(node)));
  content.append(line);
  return [line];
}

/** The blocks of the host that the range really enters; touching a block's edge is not enough. */
export function blocksInRange(range: RangeEnds, host: HTMLElement): HTMLElement[] {
  const surface = host.closest<HTMLElement>(GRID_SURFACE) ?? host;
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const found = new Set<HTMLElement>();
  const first = elementOf(startContainer)?.closest<HTMLElement>(TEXT_BLOCKS);
  const leavesFirst = startContainer === first && startOffset === first.childNodes.length;
  if (first && !leavesFirst) found.add(first);
  for (const node of nodesIn(range))
    if (node instanceof HTMLElement && node.matches(TEXT_BLOCKS)) found.add(node);
  const last = endContainer as HTMLElement;
  if (endOffset === 0 && last !== first) found.delete(last);
  const blocks = withoutHosts(
    leaves([...found].filter((block) => surface.contains(block) && isAuthored(block))),
  );
  // Whoever selects all selects headers and notes along with the text.
  const text = blocks.filter((block) => !block.closest(BESIDE_TEXT));
  return text.length ? text : blocks;
}

/** The element at a selector that came from outside; null for one that does not parse. */
export function elementAt(selector: string): HTMLElement | null {
  try {
    return toldElement(selector) as HTMLElement | null;
  } catch {
    return null;
  }
}

const GRID_SURFACE = '[data-lx-sheet-tab]';

/** A slide's text box, when the block is one or a runtime wrapper inside one. */
function slideBoxOf(block: HTMLElement): HTMLElement | null {
  if (block.hasAttribute('data-lumivex-box')) return block;
  return isRuntimeWrapper(block) ? block.closest<HTMLElement>('[data-lumivex-box]') : null;
}

function isAuthored(el: Element): boolean {
  return !isOverlayElement(el);
}

function leaves(blocks: HTMLElement[]): HTMLElement[] {
  const holders = new Set<Element>();
  for (const block of blocks) {
    for (let at = block.parentElement; at && !holders.has(at); at = at.parentElement) holders.add(at);
  }
  return blocks.filter((block) => !holders.has(block));
}

function withoutHosts(blocks: HTMLElement[]): HTMLElement[] {
  return blocks.filter((block) => !isCaretTextHost(block));
}
