/**
 * Somebody else joins the paragraph in which the person is typing to the one before, or splits it. The words are in another
 * one now, the caret went with them, and so does the typing. When the words are gone, it ends.
 *
 * Where two others move and join it at once, the words can stand beside all paragraphs until the next version takes them into
 * one. The typing goes on there, too: what holds them is open for that moment.
 */
import { layers } from '../history/layers.ts';
import { writeAt } from '../input/write-at.ts';
import { textEditing } from '../neighbours/text-editing.ts';

export interface WordsAround {
  before: string;
  after: string;
}

/** What stands on both sides of the caret in an element, without the space, of which joining can bring more. */
export function wordsAround(el: Element | null): WordsAround | null {
  const selection = document.getSelection();
  const focus = selection?.focusNode;
  if (!el || !selection || !focus || !el.contains(focus)) return null;
  const offset = selection.focusOffset;
  let child: Node | null = focus === el ? null : focus;
  while (child && child.parentNode !== el) child = child.parentNode;
  const [before, after] = [document.createRange(), document.createRange()];
  for (const side of [before, after]) side.setStart(focus, offset);
  // Outwards from the caret: the element can be a whole book.
  for (let at = child ?? el.childNodes[offset - 1]; at && lettersIn(before).length < ENOUGH; ) {
    before.setStartBefore(at);
    at = at.previousSibling ?? undefined;
  }
  for (let at = child ?? el.childNodes[offset]; at && lettersIn(after).length < ENOUGH; ) {
    after.setEndAfter(at);
    at = at.nextSibling ?? undefined;
  }
  return { before: lettersIn(before).slice(-ENOUGH), after: lettersIn(after).slice(0, ENOUGH) };
}

function lettersIn(range: Range): string {
  return range.toString().replace(/\s/g, '');
}

/** The caret was in the element, and stands in another one now. */
export function hasLostCaret(el: Element, was: WordsAround | null): boolean {
  const focus = document.getSelection()?.focusNode;
  return was !== null && focus != null && !el.contains(focus);
}

/**
 * Opens the paragraph that holds the caret now, when the words around it are still the same. Where the person `hasTyped` what no other page
 * has yet, the last letter tells it: a colleague may have parted the line right before that.
 */
export function goOnBesideThem(was: WordsAround | null, hasTyped = false): void {
  const focus = document.getSelection()?.focusNode;
  const host = focus ? (textEditing.nearestListBlock(focus) ?? holderOf(focus)) : null;
  const now = wordsAround(host);
  if (!host || !was || !now) return;
  // Beside nothing, any words would be the same.
  if (!(was.before && now.before) && !(was.after && now.after)) return;
  // Others may be writing close by.
  const [before, after] = [was.before.slice(hasTyped ? -1 : -SURE), was.after.slice(0, SURE)];
  const isSame =
    (now.before.endsWith(before) || before.endsWith(now.before)) &&
    (now.after.startsWith(after) || after.startsWith(now.after));
  if (isSame && was.before + was.after) goOnIn(textEditing.caretContextFor(host)?.container ?? host);
}

/** Opens the paragraph that has taken in the words which stood beside all of them. */
export function goHomeWithThem(editing: HTMLElement): void {
  const focus = editing === holder ? document.getSelection()?.focusNode : null;
  const line = focus ? textEditing.nearestListBlock(focus) : null;
  if (!line || line === editing || !editing.contains(line)) return;
  layers.forgetEditing();
  goOnIn(line);
}

/** What is open only because it holds words that belong into a paragraph. */
let holder: HTMLElement | null = null;

function holderOf(words: Node): HTMLElement | null {
  let el = words.parentElement;
  while (el && getComputedStyle(el).display === 'inline') el = el.parentElement;
  return el;
}

function goOnIn(host: HTMLElement): void {
  holder = PARAGRAPH.test(host.localName) || textEditing.isCaretTextHost(host) ? null : host;
  textEditing.startTextEditing(host, { quiet: true, keepCaret: true });
  writeAt(host);
}

const PARAGRAPH = /^(?:p|h[1-6]|li|blockquote|pre)$/;
const ENOUGH = 12;
const SURE = 5;
