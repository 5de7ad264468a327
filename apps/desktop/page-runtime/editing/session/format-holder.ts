/**
 * The browser knows no size for a bare caret: an invisible letter holds it until something is typed. Then it goes, and so it
 * does when the caret leaves it as it is.
 *
 *   a<span style="font-size: 20px">\u200B^</span>   "x"   a<span style="font-size: 20px">x^</span>
 */
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { editingElement } from './editing-state.ts';
import { isCaretTextHost } from './text-hosts.ts';

const HOLDER = '\u200B';

/** The one that waits for a letter. */
let holder: Text | null = null;

export function makeFormatHolder(): Text {
  holder = new Text(HOLDER);
  return holder;
}

/** The one at which the caret stands, for one format more. */
export function formatHolderAtCaret(): Text | null {
  return holder?.data === HOLDER && getSelection()?.anchorNode === holder ? holder : null;
}

/** The caret has left it as it is, and is still in the same text: in another one, nobody would hear that this one changes. */
export function isFormatLeft(): boolean {
  const caret = getSelection()?.anchorNode;
  return Boolean(
    caret && holder && editingElement?.contains(holder) && caret !== holder && holder.data.includes(HOLDER),
  );
}

/** In a line that is posted whole, a format by itself is nothing to tell or to take back: it comes with the first letter. */
export function holdsOnlyFormat(line: Element): boolean {
  if (holder?.data !== HOLDER || !line.contains(holder) || line.textContent.trim() !== HOLDER) return false;
  return !isCaretTextHost(line);
}

/** The line is left without that letter. */
export function leaveFormat(line: Element): void {
  if (holdsOnlyFormat(line)) takeAway(holder!);
}

/** Takes away what is needed no more. Answers whether there was anything. */
export function dropFormatHolder(): boolean {
  const selection = getSelection();
  const written = selection?.anchorNode;
  if (!selection?.isCollapsed) return false;
  if (written instanceof Text && written.length > 1 && holdsFormat(written, selection.anchorOffset)) {
    const at = written.data.indexOf(HOLDER);
    const caret = selection.anchorOffset - Number(at < selection.anchorOffset);
    written.deleteData(at, 1);
    holder = null;
    // The browser goes on from where it has put the letter, and would lose an Enter there: a caret that has moved is read anew.
    selection.collapse(written, 0);
    selection.collapse(written, caret);
    dropLineHolder(nearestListBlock(written));
    return true;
  }
  // Words that have a format besides stand in an element of their own, right behind it.
  const left = isFormatLeft() ? holder! : holder && textBefore(written);
  if (!left?.data.includes(HOLDER) || left === written) return false;
  if (left !== holder && !beginsFormat(left)) return false;
  takeAway(left);
  return true;
}

/** The same letter parts the words of some languages: there it stays. After an undo, another text holds the format. */
function holdsFormat(text: Text, caret: number): boolean {
  if (text === holder) return text.data.includes(HOLDER);
  return beginsFormat(text) && caret === text.length;
}

function beginsFormat(text: Text): boolean {
  return text.data.startsWith(HOLDER) && !text.previousSibling && Boolean(text.parentElement?.matches(FORMATS));
}

/** Whoever deletes now means the letter before it. Answers whether it was there. */
export function deletePastHolder(): boolean {
  const unused = formatHolderAtCaret();
  if (unused) takeAway(unused);
  return unused !== null;
}

function takeAway(text: Text): void {
  holder = null;
  text.deleteData(text.data.indexOf(HOLDER), 1);
  for (let at: ChildNode = text; !at.textContent && !at.firstChild; ) {
    const around = at.parentElement!;
    at.remove();
    if (!around.matches(FORMATS)) break;
    at = around;
  }
}

/** The break that held an empty line open. */
function dropLineHolder(line: Element | null): void {
  const last = line?.lastChild;
  if (last?.nodeName === 'BR' && last.previousSibling && last.previousSibling.nodeName !== 'BR') last.remove();
}

const FORMATS = 'span:not([contenteditable]), strong, em, b, i, u, s, strike, font';

function textBefore(node: Node | null | undefined): Text | null {
  const block = nearestListBlock(node ?? null);
  if (!node || !block) return null;
  const texts = document.createTreeWalker(block, NodeFilter.SHOW_TEXT);
  texts.currentNode = node;
  return texts.previousNode() as Text | null;
}
