/**
 * Gives pasted content the look of the document that it comes into. Of its own look only what its author visibly chose
 * stays, and no ids travel with it. Plain text becomes a paragraph for each line.
 */

import { CHART_ATTRS, chartTableId } from '#shared/charts/table/markers.ts';
import { FIELD_REF_ATTR } from '#shared/documents/document-markup.ts';
import { FORM_GROUP_CLASS, FORM_STATUS_ATTR } from '#shared/documents/form-markup.ts';
import { PAIR_ATTR, PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS, selectorForElementId } from '#shared/page/element-id.ts';
import { isCommented } from '../../core/comments/comment-marks.ts';
import { typeText } from '../keys/typed-text.ts';
import { turnPasted } from '../lists/own-direction.ts';
import { partFromOriginals } from '../review/copied-suggestions.ts';
import { isBlank } from '../session/text-hosts.ts';
import { keepNamesWithin } from './copied-names.ts';
import { isCarried } from './cut-lines.ts';
import { equationTest } from './foreign-markup.ts';
import { type CaretPlace, clearSelected, pasteBlocksAtSelection } from './pasted-blocks.ts';
import { computedColor, keepReadable } from './readable-ink.ts';

/** What an author chooses for words. All else is the look of the program that they come from. */
export const PASTE_KEEP_STYLE = [
  'color',
  'background-color',
  'font-weight',
  'font-style',
  'text-decoration-line',
  'vertical-align',
  'text-align',
] as const;

/** With `keepsStyle`, for what was copied from a page of ours, the inline styles stay as they are. */
export function normalizePastedForDocument(
  fragment: DocumentFragment,
  destination: Element,
  keepsStyle = false,
): void {
  const look = getComputedStyle(destination);
  const isKept = equationTest(fragment);
  const whole = new Set(keepsStyle ? fragment.querySelectorAll(`${WHOLE}, ${WHOLE} *`) : []);
  const keepNames = keepsStyle ? keepNamesWithin([...fragment.children]) : null;
  const goals = keepsStyle ? linkGoals() : null;
  for (const el of fragment.querySelectorAll<HTMLElement>('*')) {
    if (isKept(el)) continue;
    if (whole.has(el)) {
      for (const name of ['id', ...ELEMENT_ID_ATTRS]) el.removeAttribute(name);
      continue;
    }
    const movedId = goals && idToKeep(el, goals);
    if (keepsStyle) dropForeignMarks(el);
    else keepAuthorStyle(el, look);
    if (movedId) el.setAttribute(ELEMENT_ID_ATTR, movedId);
    if (el.hasAttribute(PAIR_ATTR)) partFromPair(el);
    if (el.localName === 'div' && !isPageObject(el)) settleDivision(el);
    else if (el.localName === 'span' && !el.attributes.length) el.replaceWith(...el.childNodes);
  }
  if (!keepsStyle) {
    keepReadable(fragment, destination);
    if (look.direction === 'ltr') turnPasted(fragment);
  }
  keepNames?.();
  for (const field of fragment.querySelectorAll(`[${FIELD_REF_ATTR}]`)) settleReference(field, fragment);
  partFromOriginals(fragment);
  fragment.normalize();
  const texts = fragment.ownerDocument.createTreeWalker(fragment, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const { data, parentElement: around } = text;
    // In a formula, a plain blank beside a word isn't seen.
    if (data.includes(NO_BREAK) && !(around && isKept(around))) text.data = data.replaceAll(NO_BREAK, ' ');
  }
}

/** Keeps the styles that differ from the destination's, and takes the element's class and ids off. */
export function keepAuthorStyle(el: HTMLElement, destination: CSSStyleDeclaration): void {
  if (el.hasAttribute('style')) {
    const { style } = el;
    let kept = '';
    for (const property of PASTE_KEEP_STYLE) {
      const value = style?.getPropertyValue(property);
      if (value && isChosen(property, value, destination)) kept += `${kept && ' '}${property}: ${value};`;
    }
    if (kept) el.setAttribute('style', kept);
    else el.removeAttribute('style');
  }
  dropForeignMarks(el);
}

/** The caret after the text, or true when there is none. Null: the browser may paste the text itself. */
export function pastePlainIntoDocument(
  event: ClipboardEvent,
  host: HTMLElement,
  blockAround: (node: Node) => HTMLElement | null,
): CaretPlace | true | null {
  const copied = event.clipboardData?.getData('text/plain') ?? '';
  const text = copied.normalize('NFC');
  if (!/[\r\n]/.test(text)) {
    if (text === copied) return null;
    event.preventDefault();
    typeText(text);
    return true;
  }
  const selection = getSelection();
  if (!selection?.rangeCount || !host.contains(selection.getRangeAt(0).commonAncestorContainer)) return null;
  event.preventDefault();
  const range = clearSelected(selection, host);
  const destination = blockAround(range.startContainer) ?? host;
  const lines: HTMLElement[] = linesAsParagraphs(document, text);
  if (isBlank(destination) && /^h[1-6]$/.test(destination.localName)) {
    // Plain text says nothing of titles: where one is waiting, the first line is it.
    const title = document.createElement(destination.localName);
    title.append(...lines[0]!.childNodes);
    lines[0] = title;
  }
  return pasteBlocksAtSelection(selection, range, lines, destination) ?? true;
}

/** A line break at the very end begins no line. */
export function linesAsParagraphs(doc: Document, text: string): HTMLParagraphElement[] {
  const lines = text.replace(/\r\n?/g, '\n').split('\n');
  if (lines.length > 1 && !lines.at(-1)) lines.pop();
  return lines.map((line) => {
    const paragraph = doc.createElement('p');
    paragraph.append(line || doc.createElement('br'));
    return paragraph;
  });
}

/** Their parts are known by their classes and by where they stand: the fields of forms, and objects with a look of their own. */
const WHOLE = `:is(.${FORM_GROUP_CLASS}, [${FORM_STATUS_ATTR}], [data-lx-object]:has(> style))`;

const NO_BREAK = '\u00A0';
const BLOCKS_IN_DIVISION = 'p, h1, h2, h3, h4, h5, h6, ul, ol, table, blockquote, pre, figure';

/** An object of a page is a division that means something. */
export function isPageObject(el: Element): boolean {
  return el.getAttributeNames().some((name) => name.startsWith('data-lx-'));
}

function settleDivision(el: HTMLElement): void {
  if (!el.hasAttribute('style') || el.querySelector(BLOCKS_IN_DIVISION)) {
    el.replaceWith(...el.childNodes);
    return;
  }
  const span = el.ownerDocument.createElement('span');
  span.setAttribute('style', el.getAttribute('style')!);
  span.append(...el.childNodes);
  el.replaceWith(span);
}

function dropForeignMarks(el: Element): void {
  for (const name of el.getAttributeNames()) {
    if (name === 'class' || name === 'id' || /^data-(?:lumivex|veskarune|veska-rune)/i.test(name)) {
      el.removeAttribute(name);
    }
  }
}

/** That of a block that was cut out of this document, when a comment, a link or a chart leads to it, or others may be writing in it. */
export function idToKeep(el: Element, goals: ReadonlySet<string>): string | null {
  const id = elementIdOf(el);
  if (isCarried(el)) return id;
  return id && isLedTo(el, goals) && !document.querySelector(selectorForElementId(id)) ? id : null;
}

/** Whether a comment, a link or a chart names it by its element id. */
export function isLedTo(el: Element, goals = linkGoals()): boolean {
  return isCommented(el) || goals.has(elementIdOf(el) ?? '');
}

/** The ids of all that links and charts of this document lead to. */
export function linkGoals(): ReadonlySet<string> {
  const links = document.querySelectorAll('a[href^="#"]');
  const charts = document.querySelectorAll(`[${CHART_ATTRS.source}]`);
  return new Set([
    ...Array.from(links, (link) => link.getAttribute('href')!.slice(1)),
    ...Array.from(charts, (chart) => chartTableId(chart.getAttribute(CHART_ATTRS.source)) ?? ''),
  ]);
}

/** Of a figure that hasn't come along, nobody can tell the number any more: the one that it had stays, in words. */
function settleReference(field: Element, fragment: DocumentFragment): void {
  const id = field.getAttribute(FIELD_REF_ATTR)!;
  if (!document.getElementById(id) && !fragment.getElementById(id)) field.replaceWith(...field.childNodes);
}

/** A copy is no translation of anything: following it, the text in the other language would lose what the original says. */
export function partFromPair(el: Element): void {
  const marks = [PAIR_ATTR, PAIR_LANGUAGE_ATTR].map((name) => {
    const value = el.getAttribute(name);
    return value === null ? '' : `[${name}="${CSS.escape(value)}"]`;
  });
  if (!document.querySelector(marks.join(''))) return;
  for (const name of [PAIR_ATTR, PAIR_LANGUAGE_ATTR]) el.removeAttribute(name);
}

function isChosen(property: string, value: string, destination: CSSStyleDeclaration): boolean {
  if (/^(?:initial|inherit|unset|revert|revert-layer|currentcolor)$/i.test(value)) return false;
  const own = asComputed(property, value, destination);
  if (property === 'background-color' && NO_GROUND.has(own)) return false;
  return own !== asComputed(property, destination.getPropertyValue(property), destination);
}

const NO_GROUND = new Set(['rgba(0, 0, 0, 0)', 'transparent', 'rgb(255, 255, 255)']);

/** The form in which a browser tells a value once it applies. */
function asComputed(property: string, value: string, { direction }: CSSStyleDeclaration): string {
  switch (property) {
    case 'font-weight':
      return { normal: '400', bold: '700' }[value] ?? value;
    case 'text-align':
      return (
        { start: direction === 'rtl' ? 'right' : 'left', end: direction === 'rtl' ? 'left' : 'right' }[value] ??
        value
      );
    case 'color':
    case 'background-color':
      return computedColor(value);
    default:
      return value;
  }
}
