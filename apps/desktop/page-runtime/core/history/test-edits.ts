/** For tests: pages and edits that look like people's work, the same for the same seed. */

import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../identity/element-ids.ts';
import { emitOperation } from '../operations/emit-operation.ts';
import {
  elementReorderOp,
  pushElementDelete,
  pushElementInsert,
  pushElementReplace,
  pushFormatChange,
  pushTextEdit,
  recordSteps,
} from '../operations/record-edit.ts';
import { undoManager } from './undo-history.ts';

/**
 * Every choice draws on #state, so the order and number of draws are part of what a seed means:
 * one draw more or less changes all that follows.
 */
export class RandomEdits {
  #state: number;
  #words = 0;

  /**
   * The product may be larger than 32 bits; the bitwise operators in below cut it down at the
   * first draw. Seed 0 works as well, since below adds a constant.
   */
  constructor(seed: number) {
    this.#state = seed * 2654435761;
  }

  /** A whole number below a bound. */
  below(bound: number): number {
    this.#state = (Math.imul(this.#state ^ (this.#state >>> 15), 2246822519) + 0x9e3779b9) | 0;
    // The shift by 0 makes the number unsigned, so the quotient is at least 0 and less than 1, and
    // the bound itself is never reached. With seed 0 the first quotient is about 0.618, so
    // below(10) gives 6.
    return Math.floor((((this.#state ^ (this.#state >>> 13)) >>> 0) / 2 ** 32) * bound);
  }

  /**
   * An empty list gives undefined in spite of the type, so callers check for one first.
   */
  pick<T>(from: readonly T[]): T {
    return from[this.below(from.length)]!;
  }

  /** Never the same word twice, and not as markup. */
  word(): string {
    // Some of these hold signs that markup has to escape. Whoever builds HTML passes them through
    // escaped, while #type puts them into a text node as they are.
    return `${this.pick(['ink', 'wörter', '字', 'a&b', 'x<y'])}${this.#words++}`;
  }

  /** Fills the page with a body of its own; everything in it has an id. */
  fillPage(): void {
    const space = () => this.pick(['', '\n', '\n  ']);
    const blocks = Array.from({ length: 3 + this.below(6) }, () => this.#block(0));
    document.body.innerHTML = blocks.map((block) => space() + block).join('') + space();
    assignIdsToDescendants(document.body);
  }

  /**
   * Blocks nest at depths 0 to 3; from there on, inner gives a plain line, which ends the
   * recursion. The choices are functions, so only the picked one draws words. The parser drops the
   * first newline after a pre tag, so one of the two is left on the page.
   */
  #block(depth: number): string {
    const word = () => escaped(this.word());
    const inner = () => (depth > 2 ? this.#line() : this.#block(depth + 1));
    return this.pick([
      () => `<p>${this.#line()}</p>`,
      () => `<h2>${this.#line()}</h2>`,
      () => `<div>${inner()}\n${inner()}</div>`,
      () => `<ul><li>${this.#line()}</li>\n<li>${inner()}</li></ul>`,
      () => `<table><tbody><tr><td>${this.#line()}</td><td>${word()}</td></tr></tbody></table>`,
      () => `<pre>\n\n${word()}</pre>`,
      () => `<figure><img alt="${word()}"><figcaption>${this.#line()}</figcaption></figure>`,
    ])();
  }

  #line(): string {
    const word = () => escaped(this.word());
    // Unlike in #block, all three are built before one is picked: each call uses up eight words,
    // whichever line it returns.
    return this.pick([
      word(),
      `${word()} <b>${word()}</b> ${word()}`,
      `${word()} <i>${word()}</i>${word()}<br>${word()}`,
    ]);
  }

  /** Makes one change of the page as editing code makes it: on the page first, then on the record. */
  edit(): void {
    const all = [...document.body.querySelectorAll('*:not(br)')];
    if (!all.length) {
      this.#insert(document.body);
      return;
    }
    const el = this.pick(all);
    const parent = el.parentElement!;
    // Typing is listed twice, which makes it twice as likely. Several of these return without
    // doing anything where the element doesn't suit them, so a call may record no step.
    this.pick([
      () => this.#type(el),
      () => this.#type(el),
      () => this.#embolden(el),
      () => this.#retag(el),
      () => this.#move(parent),
      () => this.#remove(el, parent),
      () => this.#insert(parent),
      () => this.#restyle([el]),
      () => this.#restyle([el, this.pick(all)]),
    ])();
  }

  #texts(el: Element): Text[] {
    return [...el.childNodes].filter((node) => node instanceof Text && node.data.trim()) as Text[];
  }

  #type(el: Element): void {
    const texts = this.#texts(el);
    if (!texts.length) return;
    const before = el.outerHTML;
    const text = this.pick(texts);
    // The offset may be the very end, and a count that runs past it is cut short: at offset 4 of
    // "ink0", the word is just appended.
    text.replaceData(this.below(text.length + 1), this.below(3), this.word());
    pushTextEdit(el, before);
  }

  #embolden(el: Element): void {
    const texts = this.#texts(el);
    if (!texts.length || el.closest('pre')) return;
    const before = el.innerHTML;
    const bold = document.createElement('b');
    const text = this.pick(texts);
    // The empty element has to take the text's place first. With the text already inside it, it
    // would have to be put into itself, which the DOM refuses.
    text.replaceWith(bold);
    bold.append(text);
    pushFormatChange(el, before, undefined, 'Bold');
  }

  #retag(el: Element): void {
    if (!/^(p|h2)$/.test(el.localName)) return;
    const before = el.outerHTML;
    const other = document.createElement(el.localName === 'p' ? 'h2' : 'p');
    // The id comes along with the other attributes, so the element is still known by it under its
    // new tag.
    for (const { name, value } of el.attributes) other.setAttribute(name, value);
    other.append(...el.childNodes);
    el.replaceWith(other);
    pushElementReplace(other, before, undefined, 'Heading');
  }

  #move(parent: Element): void {
    const children = [...parent.children];
    if (children.length < 2 || parent.closest('tbody')) return;
    const before = parent.innerHTML;
    // Both picks may be the same child, or neighbours in order. Nothing moves then, but a step is
    // recorded all the same.
    parent.insertBefore(this.pick(children), this.pick(children));
    const entry = elementReorderOp(parent, before);
    undoManager.push(entry);
    emitOperation(entry);
  }

  #remove(el: Element, parent: Element): void {
    if (el.closest('tbody')) return;
    // Place and markup are read before the removal, as the element has no index afterwards. The
    // step is recorded before or after it by chance, so both orders occur.
    const at = authoredChildren(parent).indexOf(el);
    const { outerHTML } = el;
    const recordFirst = this.below(2) === 0;
    if (recordFirst) pushElementDelete(parent, at, outerHTML);
    el.remove();
    if (!recordFirst) pushElementDelete(parent, at, outerHTML);
  }

  #insert(parent: Element): void {
    if (/^(ul|table|tbody|tr|figure|pre)$/.test(parent.localName)) return;
    const isText = /^(p|h2|b|i|li|td)$/.test(parent.localName);
    const el = document.createElement(isText ? 'i' : 'p');
    el.innerHTML = this.#line();
    // Null puts the element at the end. Its index is counted only once it is in, among the
    // authored children, which needn't match the list picked from.
    parent.insertBefore(el, this.pick([...(isText ? parent.childNodes : parent.children), null]));
    pushElementInsert(parent, authoredChildren(parent).indexOf(el), el.outerHTML);
  }

  #restyle(elements: Element[]): void {
    // The same element may come twice. As map goes in order, the second step then reads as its
    // previous value what the first has just written, if both change the same thing.
    const operations = elements.map((el): UndoEntry => {
      const elementId = getOrAssignElementId(el);
      const place = { timestamp: Date.now(), elementId, domPath: [], cssSelector: '' };
      if (this.below(2)) {
        const previousValue = el.getAttribute('data-lx-group');
        const newValue = this.pick(['a', 'b', null]);
        if (newValue === null) el.removeAttribute('data-lx-group');
        else el.setAttribute('data-lx-group', newValue);
        return { type: 'attributeChange', ...place, attribute: 'data-lx-group', previousValue, newValue };
      }
      const previousValue = writtenStyle(el, 'left');
      const newValue = `${1 + this.below(90)}%`;
      writeStyle(el, 'left', newValue);
      return { type: 'styleChange', ...place, property: 'left', previousValue, newValue };
    });
    recordSteps(operations, 'move-group');
  }
}

/**
 * The ampersand goes first, or "x<y" would end up as "x&amp;lt;y". Quotes aren't escaped, so no
 * word may hold one, since #block puts words into an alt attribute.
 */
function escaped(text: string): string {
  return text.replace(/&/g, '&amp;').replace(/</g, '&lt;');
}
