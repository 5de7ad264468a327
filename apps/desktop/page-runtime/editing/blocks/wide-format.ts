/**
 * Formatting a whole chapter. The browser's own commands look at everything again for each block that they change, which
 * takes minutes for a book; here each block that is selected whole gets its element at once, and only one that is cut by an
 * end of the selection is left to the browser.
 */
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { INNER_BLOCKS } from '../session/text-hosts.ts';
import { TEXT_BLOCKS } from './chosen-blocks.ts';
import { browserState, hasFormat, isInlineFormat, selectionAllHas } from './inline-format.ts';
import { textsIn } from './range-nodes.ts';

/** From so many blocks on. */
export const WIDE_SELECTION = 30;

interface Wrapper {
  /** What puts the format on. */
  tag: string;
  /** What may hold it already, as an element or a style. */
  tags: string;
  property: string;
  /** Of such a style, which may say others as well. */
  line?: string;
}

const WRAPPERS: Readonly<Record<string, Wrapper>> = {
  bold: { tag: 'strong', tags: 'b, strong', property: 'font-weight' },
  italic: { tag: 'em', tags: 'i, em', property: 'font-style' },
  underline: { tag: 'u', tags: 'u', property: 'text-decoration', line: 'underline' },
  strikethrough: { tag: 's', tags: 's, strike', property: 'text-decoration', line: 'line-through' },
  subscript: { tag: 'sub', tags: 'sub', property: 'vertical-align' },
  superscript: { tag: 'sup', tags: 'sup', property: 'vertical-align' },
};
const ALL_TAGS =
  'b, strong, i, em, u, s, strike, sub, sup, font, mark, small, span[style]:not([contenteditable])';

export function formatsWide(command: string): boolean {
  return command === 'removeFormat' || Object.hasOwn(WRAPPERS, command);
}

/**
 * Runs the command over the range, which covers these blocks. `toggle` is the way for a few words: it acts on the
 * selection.
 */
export function formatWide(
  command: string,
  blocks: readonly HTMLElement[],
  range: Range,
  toggle: () => void,
): void {
  const on = command !== 'removeFormat' && !shownEverywhere(command, range);
  const texts = textsIn(range);
  const head = range.cloneRange();
  head.setEnd(blocks[0]!, blocks[0]!.childNodes.length);
  const tail = range.cloneRange();
  tail.setStart(blocks.at(-1)!, 0);
  const [isHeadCut, isTailCut] = [
    { part: head, block: blocks[0]! },
    { part: tail, block: blocks.at(-1)! },
  ].map(({ part, block }) => !texts.length || part.toString().trim() !== block.textContent.trim());
  const whole = blocks.slice(isHeadCut ? 1 : 0, isTailCut ? -1 : undefined);
  const lines = wordsAboveOthers(blocks);
  formatWhole(command, [...whole, ...lines], on);
  for (const line of lines) line.replaceWith(...line.childNodes);
  const selection = getSelection();
  const toggled = (part: Range) => {
    selection?.removeAllRanges();
    selection?.addRange(part);
    if (command === 'removeFormat' || shownEverywhere(command, part) !== on) toggle();
    return selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : part;
  };
  const start = isHeadCut ? toggled(head) : null;
  const end = isTailCut ? toggled(tail) : null;
  selection?.setBaseAndExtent(
    start?.startContainer ?? texts[0]!.text,
    start?.startOffset ?? texts[0]!.from,
    end?.endContainer ?? texts.at(-1)!.text,
    end?.endOffset ?? texts.at(-1)!.to,
  );
}

/**
 * A row with others below it is none of the blocks: its own words pass for one while they are formatted. Where the first block stands
 * in it, they are left to the browser.
 */
function wordsAboveOthers(blocks: readonly HTMLElement[]): HTMLElement[] {
  const holders = new Set<Element>();
  const holderOf = (el: Element) => el.parentElement!.closest(TEXT_BLOCKS);
  for (const block of blocks)
    for (let at = holderOf(block); at && !holders.has(at); at = holderOf(at)) holders.add(at);
  return [...holders].flatMap((holder) => {
    const isBehindStart = blocks[0]!.compareDocumentPosition(holder) & Node.DOCUMENT_POSITION_FOLLOWING;
    const nodes = [...holder.childNodes];
    const end = nodes.findIndex((node) => node instanceof Element && node.matches(INNER_BLOCKS));
    const words = nodes.slice(0, Math.max(0, end));
    if (!isBehindStart || !words.some((node) => /\S/.test(node.textContent ?? ''))) return [];
    const line = document.createElement('span');
    holder.prepend(line);
    line.append(...words);
    return line;
  });
}

/** Puts the command's format on all that these blocks hold, or takes it off. */
export function formatWhole(command: string, blocks: readonly HTMLElement[], on: boolean): void {
  // A heading is bold by itself. Asking between two changes would have the page styled anew each time.
  const plain = blocks.filter((block) => on && !(isInlineFormat(command) && hasFormat(block, command, block)));
  for (const block of blocks) takeOff(block, WRAPPERS[command]);
  for (const block of plain) putOn(block, WRAPPERS[command]!);
}

/** Without a wrapper, every format. */
function takeOff(block: HTMLElement, wrapper: Wrapper | undefined): void {
  const tags = wrapper?.tags ?? ALL_TAGS;
  for (const el of block.querySelectorAll<HTMLElement>(wrapper ? `${tags}, [style]` : tags)) {
    if (el.matches(tags) && !isObject(el)) el.replaceWith(...el.childNodes);
    else if (wrapper) takeStyleOff(el.style, wrapper);
    else el.removeAttribute('style');
  }
}

/** The mark of a footnote, a linked value or a citation is what it is also without a look. */
function isObject(el: Element): boolean {
  return el.getAttributeNames().some((name) => name.startsWith('data-lx-'));
}

function takeStyleOff(style: CSSStyleDeclaration, { property, line }: Wrapper): void {
  const lines = line ? style.textDecorationLine.split(' ') : [];
  const left = lines.filter((each) => each !== line);
  if (!line || !left.length) style.removeProperty(property);
  else if (left.length < lines.length) style.textDecorationLine = left.join(' ');
}

function putOn(block: HTMLElement, wrapper: Wrapper): void {
  if (!/\S/.test(block.textContent ?? '')) return;
  const whole = document.createElement(wrapper.tag);
  // Written on the page, ten thousand of them take several times as long. What stands in the cells of a large sheet has none.
  if (!block.closest('[data-lx-sheet-tab]')) getOrAssignElementId(whole);
  whole.append(...block.childNodes);
  block.append(whole);
}

function shownEverywhere(command: string, range: Range): boolean {
  if (isInlineFormat(command)) return selectionAllHas(range, command, document.body) === true;
  return browserState(document, command);
}
