// The tabs of a document and the headings of one of them, read from the page's text. Typing between headings does not
// read the page again.

import { TAB_LEVEL_ATTR, tabLevels } from '#shared/documents/document-tabs.ts';
import { heldLine } from '#shared/documents/dom/held-text.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { elementsMarked } from './tab-tags.ts';

export interface DocTabEntry {
  /** Its element id; empty for a tab without one. */
  id: string;
  /** Empty for a tab without a name. */
  title: string;
  /** 0 for a tab, more for a sub-tab. */
  level: number;
}

export interface HeadingEntry {
  /** The heading's `id`, else its element id, else nothing. */
  id: string;
  text: string;
  level: number;
}

const MOST_LETTERS = 80;

export function parseDocTabs(content: string): DocTabEntry[] {
  const tabs = elementsMarked(content, 'data-lx-doc-tab');
  const levels = tabLevels(tabs.map((tab) => tab.getAttribute(TAB_LEVEL_ATTR)));
  return tabs.map((tab, index) => ({
    id: elementIdOf(tab) ?? '',
    title: (tab.getAttribute('data-lx-doc-tab-title') ?? '').trim().slice(0, MOST_LETTERS),
    level: levels[index]!,
  }));
}

/** Changes whenever the outline of a tab may have changed. */
export function headingSignature(content: string): string {
  const count = (name: string) => content.match(new RegExp(`${name}(?!\\w)`, 'g'))?.length ?? 0;
  const headings = content.match(/<h[1-6](?=[\s>])[^>]*>[\s\S]*?<\/h[1-6]\s*>/gi) ?? [];
  return [count('data-lx-doc-tab'), count('data-lx-object'), headings.join('\u0001')].join('|');
}

let last: { signature: string; tab: number; headings: HeadingEntry[] } | null = null;

export function parseHeadings(content: string, tab: number): HeadingEntry[] {
  const signature = headingSignature(content);
  if (last?.signature !== signature || last.tab !== tab) {
    const page = new DOMParser().parseFromString(content, 'text/html');
    last = { signature, tab, headings: headingsOf(page, tab) };
  }
  return last.headings;
}

/** A sheet has no outline, and headings inside placed objects are not the document's. */
export function headingsOf(page: Document, tab: number): HeadingEntry[] {
  if (page.querySelector('[data-lx-sheet-tab]')) return [];
  const headings = page.querySelectorAll('[data-lx-doc-tab]')[tab]?.querySelectorAll('h1, h2, h3, h4, h5, h6');
  return [...(headings ?? [])]
    .filter((heading) => !heading.closest('[data-lx-object]'))
    .map((heading) => ({
      id: heading.id || heading.getAttribute(ELEMENT_ID_ATTR) || '',
      text: heldLine(heading).slice(0, MOST_LETTERS),
      level: Number(heading.localName[1]) || 1,
    }))
    .filter(({ text }) => text);
}

/** The tab that holds the element with this `id` or element id; -1 when there is none. */
export function tabOfHeading(content: string, id: string): number {
  const page = new DOMParser().parseFromString(content, 'text/html');
  const el = page.getElementById(id) ?? page.querySelector(`[${ELEMENT_ID_ATTR}="${CSS.escape(id)}"]`);
  const tab = el?.closest('[data-lx-doc-tab]');
  return tab ? [...page.querySelectorAll('[data-lx-doc-tab]')].indexOf(tab) : -1;
}
