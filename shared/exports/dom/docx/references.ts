// What refers to another place of a document: marks of footnotes, numbers of pages and figures, entries of the contents.

import {
  CAPTION_ATTR,
  FIELD_ATTR,
  FIELD_REF_ATTR,
  FOOTNOTE_ATTR,
  FOOTNOTE_NOTE_ATTR,
  FOOTNOTES_ATTR,
  TOC_LEVEL_ATTR,
} from '../../../documents/document-markup.ts';
import { oneLine } from '../../../text/one-line.ts';
import type { DocxRun } from '../../docx-model.ts';
import { lineOf, lookOf, twips } from './runs.ts';
import { blocksOf, type Walk } from './walk.ts';

/** The mark of a footnote, with the note. */
export function noteRun(walk: Walk, element: Element): DocxRun | null {
  const key = element.getAttribute(FOOTNOTE_ATTR);
  if (!key) return null;
  const note = document.querySelector(`[${FOOTNOTES_ATTR}] [${FOOTNOTE_NOTE_ATTR}="${CSS.escape(key)}"]`);
  if (!note || walk.notes.has(note)) return null;
  walk.notes.add(note);
  // The office program counts its notes itself.
  walk.words.before.delete(note);
  const blocks = blocksOf(walk, () => walk.visit(note));
  for (const block of blocks) if (block.kind === 'paragraph') delete block.indent;
  return { text: '', note: blocks };
}

/** Notes that no mark in the text leads to. */
export function emitOtherNotes(walk: Walk, region: Element): void {
  for (const child of region.children) if (!walk.notes.has(child)) walk.visit(child);
}

export function fieldRun(walk: Walk, element: Element): DocxRun | null {
  const kind = element.getAttribute(FIELD_ATTR);
  if (!kind) return null;
  const look = lookOf(element).run;
  const text = element.textContent?.trim() ?? '';
  const place = element.getAttribute(FIELD_REF_ATTR) ?? '';
  if (kind === 'page' || kind === 'pages') return { ...look, text, field: kind };
  if (kind === 'page-of') {
    return document.getElementById(place) ? { ...look, text, field: 'page-of', link: `#${place}` } : null;
  }
  if (kind !== 'number-of') return null;
  const target = document.getElementById(place);
  const caption = target?.closest(`[${CAPTION_ATTR}]`) ?? target?.querySelector(`[${CAPTION_ATTR}]`);
  const [number] = /\d+/.exec((caption && walk.words.before.get(caption)) ?? '') ?? [];
  return number ? { ...look, text: number, field: kind, link: captionLink(caption!) } : null;
}

/** By this, the text refers to the number of a figure or table. */
export function captionLink(caption: Element): string {
  return `#number_${[...document.querySelectorAll(`[${CAPTION_ATTR}]`)].indexOf(caption) + 1}`;
}

/** Each entry of the contents, with the page that it leads to. */
export function emitContents(walk: Walk, contents: Element): void {
  for (const entry of contents.querySelectorAll('a')) {
    const words = oneLine(
      [...entry.childNodes]
        .filter((node) => !(node instanceof Element && node.hasAttribute(FIELD_ATTR)))
        .map((node) => node.textContent)
        .join(''),
    );
    const link = entry.getAttribute('href') ?? '';
    if (!words || !link.startsWith('#')) continue;
    const { run } = lookOf(entry);
    const { lead } = walk;
    walk.lead = {};
    const style = getComputedStyle(entry);
    walk.out.push({
      kind: 'paragraph',
      ...lineOf(style),
      space: { before: 0, after: twips(style.paddingTop) + twips(style.paddingBottom) },
      contents: Math.min(6, Number(entry.getAttribute(TOC_LEVEL_ATTR)) || 1),
      runs: [
        { ...run, text: words, link },
        { ...run, text: '\t', link: '' },
        { ...run, text: '', field: 'page-of', link },
      ],
      ...lead,
    });
  }
}
