/**
 * Words that are typed at the edge of a chip. The browser puts all of them inside; they stay there only when the value
 * goes on with them:
 *
 *   [120]5   the value goes on    [1205]
 *   [120],   the sentence does    [120],
 */
import { CHIP } from '#shared/documents/dom/chips.ts';
import { isDenseScript } from '#shared/documents/linked/places.ts';
import { typedByRuntime } from '../../editing/session/text-session.ts';
import { chipAround, wordsOf } from './chip-words.ts';

export type Edge = 'start' | 'end';

/** Where the bare caret stands in its chip; null within it, or outside any. */
export function caretAtEdge(): { chip: HTMLElement; edge: Edge } | null {
  const selection = getSelection();
  const text = selection?.anchorNode;
  const chip = chipAround(text);
  if (!chip || !selection?.isCollapsed || !(text instanceof Text)) return null;
  if (text === lastText(chip) && selection.anchorOffset === text.length) return { chip, edge: 'end' };
  return text === firstText(chip) && selection.anchorOffset === 0 ? { chip, edge: 'start' } : null;
}

/** A caret that was put right behind a chip: the browser writes and deletes in the chip all the same, so it stands there. */
export function enterChipBehind(): void {
  const chip = chipBeforeCaret();
  const text = chip && lastText(chip);
  if (text) getSelection()!.collapse(text, text.length);
}

/** The chip right behind which the bare caret stands. */
export function chipBeforeCaret(): HTMLElement | null {
  const selection = getSelection();
  if (!selection?.isCollapsed) return null;
  const { anchorNode: node, anchorOffset: at } = selection;
  const before = node instanceof Text ? at === 0 && node.previousSibling : node?.childNodes[at - 1];
  return before instanceof HTMLElement && before.matches(CHIP) ? before : null;
}

/** `base` is what the value was when the person began to change it; null while nobody does. */
export function staysInside(words: string, typed: string, edge: Edge, base: string | null): boolean {
  const [inner, outer] =
    edge === 'end' ? [[...words].at(-1), [...typed][0]] : [[...words][0], [...typed].at(-1)];
  if (isWordLetter(inner) && isWordLetter(outer)) return true;
  if (edge === 'start' || base === null) return false;
  // "120 USD" is written anew: "135" and a space are not yet all of it.
  if (/^\s/.test(typed)) return words !== '' && wordCount(words) < wordCount(base);
  return !(/\p{L}/u.test(inner ?? '') && ENDS_WORDS.test(typed));
}

/** The place right beside the chip. */
export function besideChip(chip: HTMLElement, edge: Edge): [node: Node, offset: number] {
  const place = document.createRange();
  if (edge === 'end') place.setStartAfter(chip);
  else place.setStartBefore(chip);
  return [place.startContainer, place.startOffset];
}

/** Puts the words beside the chip, with the caret behind them, as if they had been typed there. */
export function putOutside(chip: HTMLElement, words: string, edge: Edge): void {
  const beside = edge === 'end' ? chip.nextSibling : chip.previousSibling;
  const text = beside instanceof Text ? beside : new Text();
  if (text !== beside) chip[edge === 'end' ? 'after' : 'before'](text);
  const at = edge === 'end' ? 0 : text.length;
  const next = text.data[at] ?? '';
  // A plain space is not seen at the end of a line, nor beside another one.
  const isSeen = words !== ' ' || (edge === 'end' && /\S/.test(next));
  text.insertData(at, isSeen ? words : '\u00A0');
  getSelection()?.collapse(text, at + words.length);
  typedByRuntime(chip.parentElement!, 'insertText', words);
}

/** An input method can't be kept from writing into a chip at whose edge it began. */
export class ComposingAtEdge {
  readonly chip: HTMLElement;
  readonly #edge: Edge;
  readonly #before: string;

  constructor(chip: HTMLElement, edge: Edge) {
    this.chip = chip;
    this.#edge = edge;
    this.#before = wordsOf(chip);
  }

  /** Takes what was written out of the chip, if it is no part of the value. Answers whether it did. */
  takeOut(): boolean {
    const words = wordsOf(this.chip);
    const before = this.#before;
    const isEnd = this.#edge === 'end';
    const hasGrown = isEnd ? words.startsWith(before) : words.endsWith(before);
    const added = hasGrown
      ? isEnd
        ? words.slice(before.length)
        : words.slice(0, words.length - before.length)
      : '';
    const text = isEnd ? lastText(this.chip) : firstText(this.chip);
    if (!added || !text || !isDenseScript(added)) return false;
    if (!(isEnd ? text.data.endsWith(added) : text.data.startsWith(added))) return false;
    text.deleteData(isEnd ? text.length - added.length : 0, added.length);
    putOutside(this.chip, added, this.#edge);
    return true;
  }
}

const ENDS_WORDS = /^[.,;:!?)\]»”’"'、。，；：！？]/;

function wordCount(words: string): number {
  return words.trim().split(/\s+/).length;
}

function isWordLetter(character: string | undefined): boolean {
  return /[\p{L}\p{N}]/u.test(character ?? '');
}

function firstText(chip: Element): Text | null {
  return document.createTreeWalker(chip, NodeFilter.SHOW_TEXT).nextNode() as Text | null;
}

function lastText(chip: Element): Text | null {
  const texts = document.createTreeWalker(chip, NodeFilter.SHOW_TEXT);
  let last: Text | null = null;
  while (texts.nextNode()) last = texts.currentNode as Text;
  return last;
}
