/** How an object of the page reads to Vyr: one line that says what it is and what it is about. */

import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import type { PageEntry } from './page-entries.ts';

/**
 * A placeholder needs no other mark to count as placed; lineOf later tells the two sorts apart by
 * their attributes.
 */
export const PLACED = `[data-lx-object], [data-lx-element], [${PENDING_ATTR}]`;

export function placedEntry(el: HTMLElement): PageEntry {
  return {
    el,
    // A getter, so the element is described anew each time the line is read, as it stands at that
    // moment.
    get line() {
      return `::: ${lineOf(el)}`;
    },
    list: false,
    heading: false,
  };
}

/**
 * The order of the tests decides for mixed content: a form that holds a picture is an 'image', and
 * one with an svg icon a 'chart'. A plain 'block' is left only when nothing else matched.
 */
export function objectKind(el: Element): 'image' | 'video' | 'audio' | 'chart' | 'form' | 'block' {
  const holds = (selector: string) => el.matches(selector) || el.querySelector(selector) !== null;
  if (holds('img, picture')) return 'image';
  if (holds('video, iframe')) return 'video';
  if (holds('audio')) return 'audio';
  if (el.matches('[data-lx-sheet-chart], [data-lx-chart]') || holds('svg, canvas')) return 'chart';
  return holds('form, input, select, textarea') ? 'form' : 'block';
}

/** What a table's columns are called and how many rows it has; nothing for one without words at its head. */
export function tableHead(el: Element): string | null {
  const table = el.matches('table') ? el : el.querySelector('table');
  // Rows laid over the page by the runtime are left out, or they would be counted and could pass
  // for the head.
  const rows = [...(table?.querySelectorAll('tr') ?? [])].filter((row) => !isOverlayElement(row));
  const cells = [...(rows[0]?.children ?? [])];
  const texts = cells.map(plain);
  if (!texts.some(Boolean)) return null;
  const isHeader = cells.every((cell) => cell.localName === 'th');
  // A head made wholly of th cells isn't counted: one such row and two of data give "2 rows". With
  // td cells first, that row is data too and counts.
  const count = rows.length - (isHeader ? 1 : 0);
  const rowCount = `${count} ${count === 1 ? 'row' : 'rows'}`;
  if (isHeader) return `columns: ${texts.join(', ')}; ${rowCount}`;
  // Empty cells are skipped among the words but still counted in the number of columns.
  const beginning = texts.filter(Boolean).join(', ').slice(0, 120);
  return `${cells.length} columns, ${rowCount}, beginning ${beginning}`;
}

/** What a placeholder's element is to be. */
export function descriptionOf(pending: Element): string {
  return plain(pending.querySelector('figcaption, p') ?? pending);
}

function lineOf(el: HTMLElement): string {
  const named = el.getAttribute('data-lx-element') || el.getAttribute(PENDING_ATTR) || objectKind(el);
  // Anything but letters and hyphens is dropped, so "Chart 2" reads "chart"; a name with no
  // letters or hyphens becomes "block".
  const kind = named.replace(/[^a-z-]/gi, '').toLowerCase() || 'block';
  if (el.hasAttribute(PENDING_ATTR) && !el.hasAttribute('data-lx-element'))
    return `${kind} ${descriptionOf(el).slice(0, 90)}`.trimEnd();
  if (kind === 'signature') return signature(el);
  const title = titleOf(el);
  const hasTable = (el.matches('table') || el.querySelector('table')) && !el.querySelector('caption');
  // The set works on cleaned names, so "Name *" and "Name" are told once.
  const fields = [...new Set([...el.querySelectorAll('label')].map(fieldName).filter(Boolean))];
  const asked = fields.slice(0, 8).join(', ').slice(0, 160);
  return `${kind} ${title.slice(0, hasTable ? 200 : 90)}`.trimEnd() + (asked ? ` — ${asked}` : '');
}

/**
 * Without data-lx-signature-id no name is looked for, so whatever text stands inside, the line
 * says "not signed yet".
 */
function signature(el: Element): string {
  const role = (el.getAttribute('data-lx-signature-role') ?? '').trim().slice(0, 60) || 'Signature';
  const name = el.hasAttribute('data-lx-signature-id')
    ? plain(el.querySelector('[data-lx-signature-name]') ?? el).slice(0, 60)
    : '';
  return `signature ${role} — ${name ? `signed by ${name}` : 'not signed yet'}`;
}

function titleOf(el: HTMLElement): string {
  const heads = el.querySelectorAll('h1, h2, h3, h4, p, figcaption, caption, legend');
  // A text of a single character is no title; the search goes on to the next element.
  const head = [...heads].map(plain).find((text) => text.length > 1);
  if (head) return head;
  const media = [el, ...el.querySelectorAll('img[alt], video[title], iframe[title], audio[title]')];
  const said = media
    .map((one) => oneLine(one.getAttribute(one.localName === 'img' ? 'alt' : 'title') ?? ''))
    .find((text) => text.length > 1);
  return said ?? tableHead(el) ?? plain(el).slice(0, 120);
}

function fieldName(label: Element): string {
  return plain(label).replace(/\s*\*\s*$/, '');
}

function plain(el: Element): string {
  const hidden = [...el.querySelectorAll('style, script')];
  // The quick way, for an element with nothing inside to leave out; otherwise the text nodes are
  // walked one by one, as textContent would also bring the code of styles and scripts and the
  // overlays' words.
  if (!hidden.length && !el.querySelector('[data-veskarune-overlay]'))
    return oneLine(el.textContent.replaceAll('\u200B', ''));
  const walker = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  let text = '';
  while (walker.nextNode()) {
    const node = walker.currentNode;
    if (!isOverlayElement(node) && !node.parentElement?.closest('style, script')) text += node.nodeValue;
  }
  return oneLine(text.replaceAll('\u200B', ''));
}
