// What a cross-reference in a document can tell about: its figures, tables, headings and named places.

import { heldLine } from '#shared/documents/dom/held-text.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { oneLine } from '#shared/text/one-line.ts';

export interface ReferencePlace {
  /** The element's `id`, else its element id. */
  id: string;
  kind: 'figure' | 'table' | 'heading' | 'bookmark';
  text: string;
  /** Of a figure or table; counted anew in each tab. */
  number: number;
}

const PLACES = '[data-lx-doc-tab] :is(figcaption[data-lx-caption], h1, h2, h3, h4, h5, h6, a[data-lx-anchor])';

export function referencePlaces(text: string): ReferencePlace[] {
  return readParsedHtml(text, (page) => {
    const counts = new Map<Element, Record<string, number>>();
    return [...page.querySelectorAll(PLACES)].flatMap((el) => {
      const id = el.id || elementIdOf(el);
      const tab = el.closest('[data-lx-doc-tab]')!;
      const caption = el.getAttribute('data-lx-caption');
      const isCaption = caption === 'figure' || caption === 'table';
      const kind = isCaption ? caption : el.localName === 'a' ? 'bookmark' : 'heading';
      const counted = counts.get(tab) ?? {};
      counts.set(tab, { ...counted, [kind]: (counted[kind] ?? 0) + 1 });
      const words = oneLine(el.getAttribute('data-lx-anchor-label') || '') || heldLine(el);
      if (!id || (!words && !isCaption)) return [];
      return [{ id, kind, text: words, number: isCaption ? counts.get(tab)![kind]! : 0 }];
    });
  });
}
