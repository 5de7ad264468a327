/**
 * Where a page's scripts draw, only the page before a change and the page after it tell what of it is somebody's. What was made in one go
 * is one change there: a paragraph that became a row of a list has neither gone nor come. The page after it is the one that is shown; the
 * one before it is a copy of that, in which the steps are taken back. Whatever none of them touches is told by its id alone.
 */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import { markupOf, oneElement } from '#shared/page/dom/one-element.ts';
import type { ElementReorderOp, UndoEntry } from '#shared/page/edit-operation.ts';
import { FIT_WRAPPER_ATTR, STRIPPED_ON_SAVE } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR, IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { idOfMarkup } from '../collaboration/blocks.ts';
import { BODY } from '../collaboration/element-keys.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { cleanEditorChromeFrom, stripTransientEditorChrome } from './clean-markup.ts';
import { nodeMarkup } from './inner-markup.ts';
import { opOuterHTML } from './outer-markup.ts';

export interface MadeStep {
  op: UndoEntry;
  /** The markup that it changed; '' where nobody knows. */
  before: string;
}

/** Whether it can be taken back in a copy. */
export function isPartOfChange({ op, before }: MadeStep): boolean {
  return comesOrGoes(op) || (before !== '' && ('newOuterHTML' in op || 'newInnerHTML' in op));
}

/** Whether it has only changed how they look. */
export function keepsWords({ op, before }: MadeStep): boolean {
  if (op.type === 'attributeChange' || op.type === 'styleChange') return true;
  const now = ('newOuterHTML' in op && op.newOuterHTML) || ('newInnerHTML' in op && op.newInnerHTML);
  return before !== '' && !!now && wordsOf(before) === wordsOf(now);
}

const wordsOf = (markup: string) => stripTransientEditorChrome(markup).replace(/<[^>]*>/g, '');

export function comesOrGoes({ type }: UndoEntry): boolean {
  return type === 'elementInsert' || type === 'elementDelete';
}

/** Null where nothing of what they changed is there any more. */
export function changeOf(steps: readonly MadeStep[]): ElementReorderOp | null {
  const page = new Sketch(steps);
  if (!page.root) return null;
  const newInnerHTML = page.inside(page.root);
  const elementId = elementIdOf(page.root) ?? BODY;
  // A body can only be read as one of a whole page.
  const tag = page.root === document.body ? 'div' : page.root.localName;
  const [start, end] = [`<${tag} ${ELEMENT_ID_ATTR}="${elementId}">`, `</${tag}>`];
  const now = oneElement(inert, start + newInnerHTML + end)!;
  const before = now.cloneNode(true) as Element;
  for (const step of steps.toReversed()) page.takeBack(step, before);
  const shownBefore = markupOf(before).slice(start.length, -end.length);
  return { type: 'elementReorder', elementId, timestamp: Date.now(), newInnerHTML, shownBefore };
}

/** The part of the page in which all of it happened. */
class Sketch {
  readonly root: Element | null;
  /** What is told with all in it, and what holds something that is. */
  readonly #whole = new Set<Element>();
  readonly #open = new Set<Element>();

  constructor(steps: readonly MadeStep[]) {
    const places = new Set<Element>();
    for (const { op } of steps) {
      const [el] = liveElementsByIds([('elementId' in op && op.elementId) || '']);
      if (!el) continue;
      if (!comesOrGoes(op)) this.#whole.add(el);
      if ('insertedOuterHTML' in op) {
        const [child] = liveElementsByIds([idOfMarkup(op.insertedOuterHTML) ?? '']);
        if (child) this.#whole.add(child);
      }
      places.add((comesOrGoes(op) ? el : el.parentElement) ?? el);
    }
    const { body } = document;
    let [root = null] = places as Iterable<Element | null>;
    // The shell knows no wrapper of ours, and elements by their ids alone.
    const isKnown = (el: Element) => elementIdOf(el) && !el.hasAttribute(FIT_WRAPPER_ATTR);
    const holdsAll = (el: Element) => [...places].every((place) => el.contains(place));
    while (root && root !== body && !(isKnown(root) && holdsAll(root))) root = root.parentElement;
    this.root = root;
    for (const place of places)
      for (let el: Element | null = place; el && root?.contains(el); el = el.parentElement) this.#open.add(el);
  }

  inside(el: Element): string {
    return Array.from(el.childNodes, (node) => {
      if (!(node instanceof Element)) return nodeMarkup(node);
      if (node.matches(STRIPPED_ON_SAVE)) return '';
      if (node.hasAttribute(FIT_WRAPPER_ATTR)) return this.inside(node);
      if (this.#whole.has(node) || !elementIdOf(node)) return stripTransientEditorChrome(opOuterHTML(node));
      if (!this.#open.has(node)) return nameOf(node);
      const copy = inert.importNode(node, false);
      cleanEditorChromeFrom(copy);
      const [start, end = ''] = tagsOf(copy);
      return start + this.inside(node) + end;
    }).join('');
  }

  /** `copy` is the page after the step, and becomes the one before it. */
  takeBack({ op, before }: MadeStep, copy: Element): void {
    const id = ('elementId' in op && op.elementId) || '';
    const el = elementIdOf(copy) === id ? copy : elementsHolding(copy, id)[0];
    if (!el) return;
    if (op.type === 'elementInsert') {
      const inserted = idOfMarkup(op.insertedOuterHTML);
      const child = [...el.children].find((one) => inserted && elementIdOf(one) === inserted);
      (child ?? el.children[op.childIndex])?.remove();
    } else if (op.type === 'elementDelete') {
      const child = oneElement(inert, stripTransientEditorChrome(op.deletedOuterHTML));
      if (child) el.insertBefore(child, el.children[op.childIndex] ?? null);
    } else if ('newOuterHTML' in op) {
      const was = oneElement(inert, stripTransientEditorChrome(before));
      // It may be older than the id.
      if (was && !elementIdOf(was)) was.setAttribute(ELEMENT_ID_ATTR, id);
      if (was) el.replaceWith(was);
    } else if ('newInnerHTML' in op) {
      const [start, end = ''] = tagsOf(el);
      const was = oneElement(inert, start + stripTransientEditorChrome(before) + end);
      if (was) el.replaceChildren(...was.childNodes);
    }
  }
}

const inert = document.implementation.createHTMLDocument('');

function nameOf(el: Element): string {
  const name = (id: string | null, inside = '') => `<i ${ELEMENT_ID_ATTR}="${id}">${inside}</i>`;
  // It may be a script's own, around lines that the file has.
  const inside = el.firstElementChild ? [...el.querySelectorAll(IDENTIFIED_SELECTOR)] : [];
  return name(elementIdOf(el), inside.map((each) => name(elementIdOf(each))).join(''));
}

function tagsOf(el: Element): string[] {
  return markupOf(el.cloneNode(false) as Element).split(/(?=<\/[^>]*>$)/);
}
