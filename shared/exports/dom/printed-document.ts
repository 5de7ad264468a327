// A document on its way to paper. Its heads and feet are read from the margins of its sheets, to be written on every page
// by the browser; its watermark is drawn; and what it says about page numbers follows the pages that the print has.
import {
  DOC_ATTR,
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_MODE_ATTR,
  DOC_TAB_ATTR,
  FIELD_ATTR,
  FIELD_REF_ATTR,
  FIRST_PAGE_DIFFERENT_ATTR,
  PAGE_NUMBER_FORMAT_ATTR,
  PAGE_NUMBERING_ATTR,
  WATERMARK_ATTR,
} from '../../documents/document-markup.ts';
import { headRoom } from '../../documents/dom/head-room.ts';
import type { DocRoom, ElementRect } from '../capture-routines.ts';
import {
  type DocPages,
  type DocTabPages,
  type MarginPart,
  PAGE_SIGN,
  PAGES_SIGN,
  PICTURE_SIGN,
  SHEET_ATTR,
} from '../printed-document.ts';

/** `width` and `height` are the room between the margins, `margin` is beside it. */
export function readDocPages({ width, height, margin }: DocRoom): DocPages {
  const root = document.querySelector<HTMLElement>(`[${DOC_ATTR}]`);
  const found = [...document.querySelectorAll<HTMLElement>(`[${DOC_TAB_ATTR}]`)];
  const sheets = found.length ? found : [root ?? document.body];
  const isPaged = root?.getAttribute(DOC_MODE_ATTR) === 'paged';
  const ground = getComputedStyle(sheets[0]!).backgroundColor;
  const tabs = sheets.map((sheet, at): DocTabPages => {
    sheet.setAttribute(SHEET_ATTR, String(at));
    // On the screen, a text without pages can be as wide as the window.
    if (!isPaged || sheet === root) layOnPaper(sheet, width, margin);
    shrinkWide(sheet, width);
    const more = isPaged ? moreForHeads(sheet, margin, height + 2 * margin) : { top: 0, bottom: 0 };
    if (isPaged) holdTogether(sheet, height - more.top - more.bottom);
    return {
      parts: isPaged ? marginParts(sheet) : [],
      restarts: sheet.getAttribute(PAGE_NUMBERING_ATTR) === 'restart',
      format: sheet.getAttribute(PAGE_NUMBER_FORMAT_ATTR),
      firstIsBare: sheet.hasAttribute(FIRST_PAGE_DIFFERENT_ATTR),
      more,
    };
  });
  const watermark = root?.getAttribute(WATERMARK_ATTR);
  if (isPaged && watermark) drawWatermark(watermark);
  return {
    tabs,
    isPaged,
    paper: ground === 'rgba(0, 0, 0, 0)' ? '' : ground,
    coverHeight: coverHeight(sheets[0]!),
    tellsPages: pageFields().length > 0,
  };
}

function layOnPaper(sheet: HTMLElement, width: number, margin: number): void {
  Object.assign(sheet.style, {
    boxSizing: 'border-box',
    width: `${width + 2 * margin}px`,
    maxWidth: 'none',
    paddingInline: `${margin}px`,
  });
}

/**
 * On the screen a very wide table reaches over the edge of its sheet. On paper its last columns would be lost. Smaller letters
 * keep the room that they have on the screen, so that the pages end alike.
 */
function shrinkWide(sheet: HTMLElement, width: number): void {
  const paper = sheet.getBoundingClientRect();
  for (const block of sheet.querySelectorAll<HTMLElement>(':scope > *, table, pre, figure, img')) {
    const needed = Math.max(block.offsetWidth, block.scrollWidth);
    if (needed <= width + 1 || !block.checkVisibility() || getComputedStyle(block).position === 'absolute')
      continue;
    const { left } = block.getBoundingClientRect();
    if (left > paper.left - 1 && left + needed < paper.right + 1) continue;
    const isInSmaller = block.parentElement!.closest('[style*="zoom"]');
    if (!isInSmaller) shrink(block, width / needed);
  }
}

function shrink(block: HTMLElement, zoom: number): void {
  const { marginTop, marginBottom } = getComputedStyle(block);
  const parts = block.localName === 'table' ? [...block.querySelectorAll<HTMLElement>('caption, tr')] : [block];
  const heights = parts.map((part) => part.getBoundingClientRect().height);
  Object.assign(block.style, {
    zoom: zoom.toFixed(3),
    marginTop: `${Number.parseFloat(marginTop) / zoom}px`,
    marginBottom: `${Number.parseFloat(marginBottom) / zoom}px`,
  });
  for (const [at, part] of parts.entries())
    Object.assign(part.style, { boxSizing: 'border-box', height: `${heights[at]! / zoom}px` });
}

/**
 * A picture that doesn't fit on a page goes to the next one with the text beside it, as on the screen, and the name of a table
 * with its first rows. Left to itself, the one would go alone, and the other stay. What holds them together is as high as they are,
 * and takes no room.
 */
function holdTogether(sheet: HTMLElement, room: number): void {
  if (/flex|grid/.test(getComputedStyle(sheet).display)) return;
  const held = [...sheet.querySelectorAll<HTMLElement>(`:scope > * ~ :is(${FLOATS}, ${NAMED_TABLES})`)];
  const places = held.map((element) => heldPlace(element, room));
  for (const [at, { height, above, below }] of places.entries()) {
    // What is higher than a page, as a column of text is, goes on in the next one.
    if (!height || height > room) continue;
    const hold = document.createElement('div');
    // The space above a heading is still one with that below the text before it.
    hold.style.cssText = `margin:${above}px 0 ${below}px`;
    const high = hold.appendChild(document.createElement('div'));
    high.style.cssText = `height:${height}px;margin:0 0 ${-height - below}px;break-inside:avoid`;
    held[at]!.before(hold);
  }
}

const FLOATS = '[data-lx-flow^="wrap"], [style*="float"]';
const NAMED_TABLES = 'table:has(> caption):has(> thead)';

/** `above` and `below` are the spaces around what holds it. */
function heldPlace(element: HTMLElement, room: number): { height: number; above: number; below: number } {
  const { marginTop, marginBottom, float } = getComputedStyle(element);
  const pixels = (length: string) => Number.parseFloat(length) || 0;
  const { top, height } = element.getBoundingClientRect();
  const space = spaceBefore(element);
  if (float !== 'none')
    return { height: height + pixels(marginTop) + pixels(marginBottom), above: 0, below: space };
  const [first, second] = (element instanceof HTMLTableElement && element.tBodies[0]?.rows) || [];
  const last = second && first!.offsetHeight <= room / 4 ? second : first;
  const above = pixels(marginTop);
  return {
    height: last ? last.getBoundingClientRect().bottom - top : 0,
    above,
    below: Math.max(space, above),
  };
}

function spaceBefore(float: Element): number {
  let text = float.previousElementSibling;
  while (text && getComputedStyle(text).float !== 'none') text = text.previousElementSibling;
  return text ? Number.parseFloat(getComputedStyle(text).marginBottom) || 0 : 0;
}

/** The browser repeats on every page what is fixed. */
function drawWatermark(text: string): void {
  const mark = document.createElement('div');
  mark.setAttribute('aria-hidden', 'true');
  mark.textContent = text;
  mark.style.cssText = `position:fixed;inset:0;z-index:0;display:grid;place-items:center;rotate:-32deg;color:#14201c;
    opacity:0.09;font:700 min(88px,11vw)/1.1 system-ui,sans-serif;letter-spacing:0.04em;text-align:center;
    overflow-wrap:anywhere;print-color-adjust:exact`;
  document.body.append(mark);
}

function coverHeight(sheet: HTMLElement): number {
  const { content, height, display } = getComputedStyle(sheet, '::before');
  return content === 'none' || display === 'none' ? 0 : Number.parseFloat(height) || 0;
}

/** Makes the first sheet as wide as the window. Answers where its art stands. */
export function showCover(): ElementRect | null {
  const sheet = document.querySelector<HTMLElement>(`[${SHEET_ATTR}="0"]`);
  if (!sheet) return null;
  const bare = { margin: '0', padding: '0' };
  for (const around of [document.body, sheet.parentElement!]) Object.assign(around.style, bare);
  // In pixels: while a picture is taken, the window has another size.
  Object.assign(sheet.style, { width: `${innerWidth}px`, maxWidth: 'none', margin: '0' });
  const height = coverHeight(sheet);
  const still = `[${SHEET_ATTR}="0"]::before{height:${height}px!important;border-radius:0!important}`;
  document.head.append(Object.assign(document.createElement('style'), { textContent: still }));
  const { left, top, width } = sheet.getBoundingClientRect();
  return height > 0 ? { x: left + scrollX, y: top + scrollY, width, height } : null;
}

// Heads and feet

function moreForHeads(sheet: HTMLElement, margin: number, height: number): DocTabPages['more'] {
  const [top, bottom] = [DOC_HEADER_ATTR, DOC_FOOTER_ATTR].map(
    (attribute) => headRoom(sheet.querySelector(`[${attribute}]`), margin, height) - margin,
  );
  return { top: top!, bottom: bottom! };
}

function marginParts(sheet: HTMLElement): MarginPart[] {
  const sides = [
    ['top', DOC_HEADER_ATTR],
    ['bottom', DOC_FOOTER_ATTR],
  ] as const;
  return sides.flatMap(([side, attribute]) => {
    const head = sheet.querySelector<HTMLElement>(`[${attribute}]`);
    if (!head) return [];
    const parts = new Map<MarginPart['at'], MarginPart>();
    for (const line of linesIn(head)) {
      const pictures: string[] = [];
      const text = line
        .map((node) => textIn(node, pictures))
        .join('')
        .trim();
      if (!text) continue;
      const at = placeIn(head, line);
      const before = parts.get(at);
      if (before) {
        before.text += `\n${text}`;
        before.pictures.push(...pictures);
      } else parts.set(at, { side, at, text, css: lookOf(line), pictures });
    }
    head.style.setProperty('display', 'none', 'important');
    return [...parts.values()];
  });
}

/** What stands side by side, from one block to the next. In a row, each part is placed by itself. */
function linesIn(element: Element): Node[][] {
  const isRow = /flex|grid/.test(getComputedStyle(element).display);
  const lines: Node[][] = [];
  let line: Node[] | undefined;
  for (const node of element.childNodes) {
    const isBlock =
      node instanceof Element && !/^(?:inline|none|contents)/.test(getComputedStyle(node).display);
    if (isBlock || isRow) {
      line = undefined;
      const holdsLines = isBlock && node.hasChildNodes() && !node.hasAttribute(FIELD_ATTR);
      lines.push(...(holdsLines ? linesIn(node) : [[node]]));
    } else if (line) line.push(node);
    else lines.push((line = [node]));
  }
  return lines;
}

/** Puts what it has drawn to the pictures. */
function textIn(node: Node, pictures: string[]): string {
  if (node instanceof Text) return node.data.replace(/\s+/g, ' ').replace(/[\uE000-\uE002]/g, '');
  if (!(node instanceof Element)) return '';
  if (node.localName === 'br') return '\n';
  if (node instanceof HTMLImageElement) {
    const drawn = drawnPicture(node);
    if (drawn) pictures.push(drawn);
    return drawn && PICTURE_SIGN;
  }
  const field = node.getAttribute(FIELD_ATTR);
  if (field === 'page') return PAGE_SIGN;
  if (field === 'pages') return PAGES_SIGN;
  return [...node.childNodes].map((child) => textIn(child, pictures)).join('');
}

function placeIn(head: HTMLElement, line: readonly Node[]): MarginPart['at'] {
  const range = document.createRange();
  range.setStartBefore(line[0]!);
  range.setEndAfter(line.at(-1)!);
  const [box, words] = [head.getBoundingClientRect(), range.getBoundingClientRect()];
  const [left, right] = ['left', 'right'].map((side) =>
    Number.parseFloat(getComputedStyle(head).getPropertyValue(`padding-${side}`)),
  );
  const free = box.width - left! - right! - words.width;
  if (free < 8) return /center/.test(getComputedStyle(line[0]!.parentElement!).textAlign) ? 'center' : 'left';
  const share = (words.left - box.left - left!) / free;
  if (share < 0.25) return 'left';
  return share > 0.75 ? 'right' : 'center';
}

const LOOK = [
  ...['font-family', 'font-size', 'font-weight', 'font-style', 'line-height', 'letter-spacing'],
  ...['color', 'text-transform'],
];

/** Of its first words. */
function lookOf(line: readonly Node[]): string {
  const style = getComputedStyle((firstWords(line) ?? line[0]!).parentElement!);
  return LOOK.map((name) => `${name}:${style.getPropertyValue(name)}`).join(';');
}

function firstWords(nodes: Iterable<Node>): Text | undefined {
  for (const node of nodes) {
    const isWords = node instanceof Text && node.data.trim();
    const found = isWords ? (node as Text) : firstWords(node.childNodes);
    if (found) return found;
  }
  return undefined;
}

/** As much of it as is shown. Empty when it hasn't come, or can't be read. */
function drawnPicture(picture: HTMLImageElement): string {
  const { left, top, width, height } = picture.getBoundingClientRect();
  const shown = (picture.closest('[data-lx-crop]') ?? picture).getBoundingClientRect();
  if (!picture.complete || !picture.naturalWidth || !shown.width || !shown.height) return '';
  const canvas = Object.assign(document.createElement('canvas'), {
    width: shown.width * 2,
    height: shown.height * 2,
  });
  const place = [(left - shown.left) * 2, (top - shown.top) * 2, width * 2, height * 2] as const;
  try {
    canvas.getContext('2d')!.drawImage(picture, ...place);
    return canvas.toDataURL();
  } catch {
    // Another site's.
    return '';
  }
}

// Page numbers in the text

const END = 'lx-print-end';

/**
 * A print tells on which page a place stands when a link leads there. Puts such links on a last page of their own, and
 * answers the ids of the tabs and, as the last one, that of this page.
 */
export function linkPlaces(): string[] {
  const tabs = [...document.querySelectorAll<HTMLElement>(`[${SHEET_ATTR}]`)].map((tab, at) => {
    tab.id ||= `lx-print-tab-${at}`;
    return tab.id;
  });
  const last = Object.assign(document.createElement('div'), { id: END });
  last.style.setProperty('break-before', 'page', 'important');
  const ids = [...tabs, END, ...pageFields().map((field) => field.getAttribute(FIELD_REF_ATTR)!)];
  for (const id of new Set(ids)) {
    last.append(
      Object.assign(document.createElement('a'), { href: `#${encodeURIComponent(id)}`, textContent: 'x ' }),
    );
  }
  document.body.append(last);
  return [...tabs, END];
}

/** Writes what is printed on those pages, by the id of what stands there, and takes the links away. */
export function writePageNumbers(labels: Record<string, string>): void {
  document.getElementById(END)?.remove();
  for (const field of pageFields()) {
    const label = labels[field.getAttribute(FIELD_REF_ATTR)!];
    if (label) field.textContent = label;
  }
}

function pageFields(): Element[] {
  return [...document.querySelectorAll(`[${FIELD_ATTR}="page-of"][${FIELD_REF_ATTR}]`)];
}
