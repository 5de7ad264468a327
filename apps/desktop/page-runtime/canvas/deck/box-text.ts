/** The words of a slide's box: which element is written in, and which one says how the box's text looks. */
import { DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { deckShellOn } from '../../core/frame/frame-state.ts';
import { isRuntimeWrapper } from '../../core/frame/runtime-chrome.ts';
import { contractProfileFor } from '../layout-contexts.ts';

/** The one text block with words in a placed box; null when it has none, or several. */
export function boxTextHost(el: Element): HTMLElement | null {
  const written = boxLines(el);
  return written.length === 1 ? written[0]! : null;
}

/** The text blocks with words in a placed box. */
export function boxLines(el: Element): HTMLElement[] {
  const profile = contractProfileFor(el);
  if (!profile || profile.selectionUnit === 'caret' || !el.matches(profile.element)) return [];
  return [...el.querySelectorAll<HTMLElement>(TEXT_BLOCKS)].filter((block) => /\S/.test(block.textContent));
}

/**
 * The element to write in when somebody goes into the text at `el`: all the lines of its box, so that the caret moves from
 * one to the next. A list is written in with its whole box: its rows are indented, and a second Enter leaves it. A document is
 * written in as a whole, but for what is placed in it. Anywhere else it is `el` itself.
 */
export function deckTextBodyFor(el: HTMLElement): HTMLElement {
  const tab = el.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`);
  if (tab && !el.closest(PLACED)) return tab;
  const box = deckShellOn ? el.closest<HTMLElement>('[data-lumivex-slide] [data-lumivex-box]') : null;
  if (!box || box.matches(DRAWN) || box.querySelector(NO_TEXT)) return el;
  const blocks = [...box.querySelectorAll<HTMLElement>(TEXT_BLOCKS)];
  if (blocks.some((block) => block.localName === 'li')) return box;
  if (blocks.length < 2) {
    const only = blocks[0];
    return only && only !== el && only.contains(el) ? only : el;
  }
  const body = commonAncestor(blocks, box);
  return body.contains(el) || el === box ? body : el;
}

const PLACED = '[data-lx-object], [data-lx-shape], [contenteditable="false"], a, button, label, figcaption';
const TEXT_BLOCKS = 'h1, h2, h3, h4, h5, h6, p, li, blockquote';
const DRAWN = '[data-lx-shape], [data-lx-line]';
const NO_TEXT =
  'img, svg, picture, video, audio, canvas, iframe, table, form, figure, [data-lx-object], [data-lx-stage]';

function commonAncestor(blocks: readonly HTMLElement[], box: HTMLElement): HTMLElement {
  let common = blocks[0]!.parentElement!;
  while (common !== box && !blocks.every((block) => common.contains(block))) common = common.parentElement!;
  return isRuntimeWrapper(common) ? box : common;
}
