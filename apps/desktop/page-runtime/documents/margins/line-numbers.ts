/**
 * The numbers of a document's lines, drawn in its left margin. They count what is seen: a paragraph that runs over three
 * lines has three.
 */
import { LINE_NUMBERS_ATTR } from '#shared/documents/document-markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeElement, chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { TEXT_BLOCKS } from '../../editing/blocks/chosen-blocks.ts';
import type { AttributeChange } from '../../editing/document-tools/attribute-changes.ts';

export type LineNumbering = 'continuous' | 'page' | null;

/** In pixels of the window. */
export interface TextLine {
  top: number;
  middle: number;
}

export function lineNumberMode(root: Element | null | undefined): LineNumbering {
  const mode = root?.getAttribute(LINE_NUMBERS_ATTR);
  return mode === 'continuous' || mode === 'page' ? mode : null;
}

/** What has to change for the document to be numbered so. Any other mode takes the numbers away. */
export function lineNumberOps(root: Element, mode: string | null): AttributeChange[] {
  const wanted = mode === 'continuous' || mode === 'page' ? mode : null;
  return root.getAttribute(LINE_NUMBERS_ATTR) === wanted ? [] : [[root, LINE_NUMBERS_ATTR, wanted]];
}

/** Draws a tab's numbers anew, or only takes them away. */
export function paintLineNumbers(tab: HTMLElement, gapSelector: string): void {
  for (const old of tab.querySelectorAll(`:scope > [${OVERLAY_ATTR}="${KIND}"]`)) old.remove();
  const mode = lineNumberMode(tab.closest('[data-lx-doc]'));
  if (!mode || !tab.getClientRects().length) return;
  chromeStyle('lx-doc-linenos-css', 'doc-line-numbers-css', LOOK);
  const blocks = numberedBlocks(tab);
  if (!blocks.length) return;
  const gapTops = mode === 'page' ? [...tab.querySelectorAll(gapSelector)].map(topOf) : [];

  const layer = chromeElement('div', KIND);
  layer.className = 'lx-doc-linenos';
  layer.setAttribute('aria-hidden', 'true');
  layer.setAttribute('contenteditable', 'false');
  tab.append(layer);
  // Where it lies at zero, whatever it is placed in.
  const { left, top } = layer.getBoundingClientRect();
  const edge = Math.min(...blocks.map((block) => block.getBoundingClientRect().left));
  layer.style.width = `${Math.max(0, edge - left - ROOM_PX)}px`;
  let page = 0;
  let count = 0;
  const numbers: HTMLElement[] = [];
  for (const line of blocks.flatMap(linesOf)) {
    const pageNow = gapTops.filter((gap) => gap < line.top).length;
    if (pageNow !== page) count = 0;
    page = pageNow;
    const number = document.createElement('span');
    number.textContent = String(++count);
    number.style.top = `${line.middle - top}px`;
    numbers.push(number);
  }
  layer.append(...numbers);
}

/** The visual lines of a block's text, from the top. */
export function linesOf(block: Element): TextLine[] {
  const lines: { top: number; bottom: number }[] = [];
  const texts = document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (!/\S/.test(text.data)) continue;
    const left = text.parentElement!.closest(NOT_NUMBERED);
    if (left && left !== block && block.contains(left)) continue;
    range.selectNodeContents(text);
    for (const { top, bottom, width, height } of range.getClientRects()) {
      if (width < 1 || height < 1) continue;
      const same = lines.findLast(
        (line) =>
          Math.min(line.bottom, bottom) - Math.max(line.top, top) >
          Math.min(line.bottom - line.top, height) / 2,
      );
      if (!same) lines.push({ top, bottom });
      else {
        same.top = Math.min(same.top, top);
        same.bottom = Math.max(same.bottom, bottom);
      }
    }
  }
  return lines.sort((a, b) => a.top - b.top).map(({ top, bottom }) => ({ top, middle: (top + bottom) / 2 }));
}

const KIND = 'doc-line-numbers';
const ROOM_PX = 14;
const BLOCKS = TEXT_BLOCKS;
/** Beside tables, contents and notes, a number would count something else than the text. */
const NOT_NUMBERED = `table, figure, nav, [data-lx-object], [data-lx-doc-header], [data-lx-doc-footer], [data-lx-footnotes], [${OVERLAY_ATTR}]`;

/** The innermost text blocks, in document order. */
function numberedBlocks(tab: Element): Element[] {
  const blocks = [...tab.querySelectorAll(BLOCKS)].filter((block) => !block.closest(NOT_NUMBERED));
  const holders = new Set(blocks.map((block) => block.parentElement!.closest(BLOCKS)));
  return blocks.filter((block) => !holders.has(block));
}

function topOf(el: Element): number {
  return el.getBoundingClientRect().top;
}

const LOOK = `
.lx-doc-linenos {
  position: absolute;
  z-index: 1;
  top: 0;
  left: 0;
  height: 0;
  pointer-events: none;
  user-select: none;
  -webkit-user-select: none;
}
.lx-doc-linenos > span {
  position: absolute;
  right: 0;
  transform: translateY(-50%);
  color: #9aa0a6;
  font: 400 10.5px/1 system-ui, sans-serif;
  font-variant-numeric: tabular-nums;
}
@media print { .lx-doc-linenos { display: none; } }`;
