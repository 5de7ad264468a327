// The places for words in a kit's page. Each is an element marked `data-lx-sk` with what belongs there, and may say in its
// style how much room it has: `--sk-l` lines of `--sk-w` letters. Longer words are set smaller, so that they stay there.
import { cloneNode } from 'domhandler';
import {
  type AnyNode,
  append,
  childrenOf,
  detach,
  type Element,
  elementsIn,
  isEl,
  type ParentNode,
  parsePage,
  parsePiece,
  putBefore,
  textNode,
  textOf,
  written,
} from '../page-writing/source/page-tree.ts';

export const SLOT_ATTR = 'data-lx-sk';
export const SLOT_ROLE_ATTR = 'data-lx-sk-role';
export const HINT_ATTR = 'data-lx-placeholder';

export type SlotRole = 'title' | 'heading' | 'text' | 'label';

/** Runs a change of the page and answers its text. */
export function changedPage(html: string, change: (page: ParentNode) => void): string {
  const page = parsePage(html);
  change(page);
  return childrenOf(page).map(written).join('');
}

export function slotsIn(root: AnyNode): Element[] {
  return elementsIn(root, `[${SLOT_ATTR}]`);
}

export function slotsOf(root: AnyNode, ...roles: SlotRole[]): Element[] {
  return slotsIn(root).filter((slot) => roles.includes(roleOf(slot)));
}

export function roleOf(slot: Element): SlotRole {
  const role = slot.attribs[SLOT_ROLE_ATTR];
  return role === 'title' || role === 'heading' || role === 'label' ? role : 'text';
}

export function isEmpty(slot: Element): boolean {
  return !textOf(slot).trim();
}

/** Nothing in the copy has an `id`: a page may hold each one once. */
export function copyOf(el: Element): Element {
  const copy = cloneNode(el, true);
  for (const each of [copy, ...elementsIn(copy, '[id]')]) delete each.attribs.id;
  return copy;
}

export function retagged(el: Element, tag: string): Element {
  const copy = copyOf(el);
  copy.name = tag;
  return copy;
}

export function newElement(tag: string): Element {
  return parsePiece(`<${tag}></${tag}>`)[0] as Element;
}

/** Writes the words, by default in the size that their place has room for. Further lines of a list item become items. */
export function put(slot: Element, words: string, size = sizeIn(slot, words)): void {
  const [first = '', ...others] = words.split('\n');
  if (slot.name === 'li') {
    setWords(slot, first);
    const next = slot.next;
    for (const line of others) {
      const item = asWritten(copyOf(slot));
      setWords(item, line);
      if (next) putBefore(next, item);
      else append(slot.parent!, item);
    }
  } else setWords(slot, words);
  setSize(slot, size);
}

/** Replaces what the element says. Its lines stay apart. */
export function setWords(el: Element, words: string): void {
  for (const child of [...childrenOf(el)]) detach(child);
  words.split('\n').forEach((line, at) => {
    if (at > 0) append(el, newElement('br'));
    if (line) append(el, textNode(line));
  });
}

/** The style of a slot without what it says about its room. */
export function withoutRoom(style = ''): string {
  return style
    .replace(/(?:^|;)\s*--sk-[lwn]\s*:[^;]*/g, '')
    .replace(/^\s*;/, '')
    .trim();
}

/** No longer a place that waits for words. */
export function asWritten(el: Element): Element {
  for (const name of [SLOT_ATTR, SLOT_ROLE_ATTR, HINT_ATTR]) delete el.attribs[name];
  setStyle(el, withoutRoom(el.attribs.style));
  return el;
}

export function setStyle(el: Element, style: string): void {
  if (style) el.attribs.style = style;
  else delete el.attribs.style;
}

/** With it goes the box or list that would be left empty. */
export function drop(slot: Element): void {
  const holder = slot.parent;
  detach(slot);
  if (!holder || !isEl(holder) || 'data-lumivex-slide' in holder.attribs || 'data-lx-doc-tab' in holder.attribs)
    return;
  const isLeftEmpty = !textOf(holder).trim() && !childrenOf(holder).some(isEl);
  if (isLeftEmpty) drop(holder);
}

/** How large these words can be set in a slot, 1 being its full size. Where there is room, few words can be larger. */
export function sizeIn(slot: Element, words: string, most = 1): number {
  const [lines, letters] = ['l', 'w'].map((name) =>
    Number(new RegExp(`--sk-${name}\\s*:\\s*([\\d.]+)`).exec(slot.attribs.style ?? '')?.[1]),
  ) as [number, number];
  if (!lines || !letters) return 1;
  return sizeFor(words, { lines, letters, most, keepsWords: /^h\d$/.test(slot.name) });
}

export interface Room {
  lines: number;
  /** In each line. */
  letters: number;
  most?: number;
  /** A long word makes a title smaller; in a text it is broken. */
  keepsWords?: boolean;
}

/** The largest size at which the words have room. */
export function sizeFor(words: string, { lines, letters, most = 1, keepsWords }: Room): number {
  const texts = words.split('\n').map((line) => line.split(' ').map(widthOf));
  const longest = Math.max(...texts.flat());
  for (let size = most; size > LEAST_SIZE; size -= SIZE_STEP) {
    // Bold letters are wide, and a title has few lines over which that evens out.
    const width = (letters * (keepsWords ? 0.93 : 1)) / size;
    const needed = texts.reduce((sum, text) => sum + linesOf(text, width), BETWEEN_LINES * (texts.length - 1));
    const isWhole = !keepsWords || longest <= width || size < LEAST_WHOLE;
    if (needed <= lines / size && isWhole) return Math.round(size * 100) / 100;
  }
  return LEAST_SIZE;
}

const LEAST_SIZE = 0.3;
const LEAST_WHOLE = 0.4;
const SIZE_STEP = 0.04;
/** Texts that follow each other stand a little apart. */
const BETWEEN_LINES = 0.4;

/** The size is that of the whole box, so that what is written there later has it, too. */
function setSize(slot: Element, size: number): void {
  if (size === 1) return;
  let box = slot;
  while (!('data-lumivex-box' in box.attribs) && box.parent && isEl(box.parent)) box = box.parent;
  const place = (box.attribs.style ?? '').trim().replace(/;$/, '');
  box.attribs.style = `${place}${place && ';'}--fit:${size}`;
}

/** As lines are filled: a word that doesn't fit begins the next one. */
function linesOf(words: readonly number[], width: number): number {
  let lines = 1;
  let used = 0;
  for (const word of words) {
    if (used > 0 && used + 1 + word > width) {
      lines++;
      used = 0;
    }
    used += (used > 0 ? 1 : 0) + word;
    while (used > width) {
      lines++;
      used -= width;
    }
  }
  return lines;
}

/** In letters of usual width. */
function widthOf(word: string): number {
  let width = 0;
  for (const char of word)
    width += /[\u1100-\u11ff\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\uff00-\uff60\u{1f300}-\u{3ffff}]/u.test(
      char,
    )
      ? 2
      : /\p{Lu}|[mwMW@%&]/u.test(char)
        ? 1.3
        : 1;
  return width;
}
