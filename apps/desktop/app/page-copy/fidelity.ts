// Whether a page would survive being read and written anew: nothing but its element ids may change.
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { stripElementIdAttrs } from '#shared/page/editor-marks.ts';
import { construct } from './source-document.ts';
import { writtenAnew } from './write-page.ts';

export interface FidelityReport {
  structurallyIdentical: boolean;
  /** Where the two texts part, with a little of both; null when they don't. */
  firstDivergence: string | null;
  healedCount: number;
  /** The length of the text in characters. */
  bytesIn: number;
}

export function measureFidelity(html: string): FidelityReport {
  const copy = construct(html);
  const out = canonical(writtenAnew(copy));
  const src = canonical(html);
  releaseParsedDocument(copy.doc);
  return {
    structurallyIdentical: src === out,
    firstDivergence: src === out ? null : divergence(src, out),
    healedCount: copy.healedCount,
    bytesIn: html.length,
  };
}

/** The text as browsers write it, so that quotes, entities and the case of letters don't count. */
function canonical(html: string): string {
  const doc = parsePage(stripElementIdAttrs(html));
  const text = writtenAnew({ doc, healedCount: 0, isFullDocument: true });
  releaseParsedDocument(doc);
  return text.replace(/contenteditable="(?:true|plaintext-only)?"/g, '');
}

function divergence(src: string, out: string): string {
  let at = 0;
  while (at < src.length && at < out.length && src[at] === out[at]) at++;
  const around = (text: string) => JSON.stringify(text.slice(Math.max(0, at - 40), at + 40));
  return `@${at}: src…${around(src)} vs out…${around(out)}`;
}
