/** Turning a block into another kind of block. The new element keeps every attribute of the author, so its ids too. */
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { NO_SPELLCHECK_ATTR } from '../../core/operations/clean-markup.ts';
import { codeContent, codeLines, codeRootOf } from '../code/code-text.ts';

/** Blocks whose tag a block-type command may change. */
export const BLOCK_TYPE_TEXT_BLOCKS = new Set('p h1 h2 h3 h4 h5 h6 blockquote pre'.split(' '));

/** Containers that are changed when chosen themselves, and end the search when they are not. */
export const BLOCK_TYPE_CONTAINER_BLOCKS = new Set('div section article aside header footer main'.split(' '));

/** Inside these, no block above is meant. */
export const BLOCK_TYPE_STOP_STRUCTURE = new Set(
  'li ul ol dl dt dd table thead tbody tfoot tr td th figure figcaption nav form button'.split(' '),
);

/** What a block may become. */
export const BLOCK_TYPE_ALLOWED = new Set('p h1 h2 h3 h4 h5 h6 blockquote pre'.split(' '));

const DOCUMENT = '[data-lx-doc], [data-lx-doc-tab]';

/** The block that a block-type command changes for an element, or null. */
export function resolveBlockTypeTarget(el: Element | null): HTMLElement | null {
  if (!el || el.matches(DOCUMENT)) return null;
  if (BLOCK_TYPE_TEXT_BLOCKS.has(el.localName) || BLOCK_TYPE_CONTAINER_BLOCKS.has(el.localName)) {
    return el as HTMLElement;
  }
  for (let at = el.parentElement; at && at !== el.ownerDocument.body; at = at.parentElement) {
    if (at.matches(DOCUMENT)) return null;
    if (BLOCK_TYPE_TEXT_BLOCKS.has(at.localName)) return at as HTMLElement;
    if (BLOCK_TYPE_STOP_STRUCTURE.has(at.localName) || BLOCK_TYPE_CONTAINER_BLOCKS.has(at.localName))
      return null;
  }
  return null;
}

/** The tag to use, or null for one that is not allowed. A page outside documents keeps a single `h1`. */
export function resolveDesiredBlockTag(tag: string, targets: readonly Element[]): string | null {
  const wanted = tag.toLowerCase();
  if (wanted === 'h1' && !targets.some((target) => target.closest('[data-lx-doc]'))) {
    const others = [...document.querySelectorAll('h1')].some((heading) => !targets.includes(heading));
    if (others) return 'h2';
  }
  return BLOCK_TYPE_ALLOWED.has(wanted) ? wanted : null;
}

/** The same as `retag`, with what the block was. */
export function convertBlockTag(
  block: HTMLElement,
  tag: string,
): { el: HTMLElement; previousOuterHTML: string } | null {
  if (block.localName === tag) return null;
  getOrAssignElementId(block);
  const previousOuterHTML = block.outerHTML;
  const el = retag(block, tag);
  return el && { el, previousOuterHTML };
}

/** Replaces the block by one of the tag; null when it has the tag already. The caller records the change. */
export function retag(block: HTMLElement, tag: string): HTMLElement | null {
  if (block.localName === tag) return null;
  getOrAssignElementId(block);
  const el = document.createElement(tag);
  if (tag === 'pre') {
    const code = document.createElement('code');
    code.append(codeContent(codeRootOf(block)));
    el.append(code);
  } else if (block.localName === 'pre') {
    el.append(codeLines(codeRootOf(block)));
    breakLines(el);
  } else {
    el.append(...block.childNodes);
  }
  const isMarked = block.hasAttribute(NO_SPELLCHECK_ATTR);
  for (const name of block.getAttributeNames()) {
    if (!isMarked || (name !== NO_SPELLCHECK_ATTR && name !== 'spellcheck'))
      el.setAttribute(name, block.getAttribute(name)!);
  }
  block.replaceWith(el);
  return el;
}

/** As breaks, and not as "\n". A caret stays at its letter. */
export function breakLines(line: HTMLElement): void {
  const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT);
  const written: Text[] = [];
  while (texts.nextNode()) written.push(texts.currentNode as Text);
  for (const text of written) {
    const lines = [text];
    for (let last = text; last.data.includes('\n'); last = lines.at(-1)!) {
      lines.push(last.splitText(last.data.indexOf('\n')));
      lines.at(-1)!.deleteData(0, 1);
      last.after(document.createElement('br'));
    }
    for (const each of lines) if (!each.data) each.remove();
  }
  if (!line.firstChild) line.append(document.createElement('br'));
}
