// What a model is shown of the page that it edits: the selected elements, else the slide, else the whole body, letter by
// letter, so that it can quote what it changes.

import { decodeHTML } from 'entities/decode';
import { DOC_V1, getVisualContract, PRESENTATION_V1, SHEET_V1 } from '#shared/page/format/visual-contracts.ts';
import type { EditScope, EditSelection } from '#shared/page/making/page-edit-job.ts';
import { findEndOf, TagReader } from '#shared/page/markup-tags.ts';
import type { Span } from '#shared/page/patch/apply-patch.ts';
import { type ElementRange, selectionRanges } from '#shared/page/patch/element-range.ts';
import { slideRanges } from '#shared/page/patch/slide-edit.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { readWords, wordsAt } from './selected-words.ts';

/** Stands for what a model needs neither to read nor to change. */
export const KEPT = '⟦kept⟧';
const MOST_SHOWN = 24_000;
/** An answer of words has room for as many again. */
const MOST_WORDS = 2500;

export interface PageEdit {
  prompt: string;
  scope?: EditScope;
  selection?: EditSelection;
}

/** What an edit may change. */
export interface EditPlace {
  kind: 'words' | 'element' | 'elements' | 'slide' | 'body';
  /** In the page with line feeds only, in its order. */
  ranges: Span[];
  ids: string[];
}

export interface EditFrame {
  place: EditPlace;
  vars: Record<string, string | boolean>;
  user: string;
}

export type FrameRefusal = { refused: 'failed' | 'too_large' };

export interface PageContracts {
  layout: string | null;
  schema: string | null;
}

export function inlineEditFrame(
  page: string,
  edit: PageEdit,
  contracts: PageContracts,
): EditFrame | FrameRefusal {
  const place = placeOfEdit(page, edit);
  if (!place) return { refused: 'failed' };
  const contract = getVisualContract(contracts.layout);
  const meant = place.kind === 'element' ? selectedText(edit.selection) : '';
  const vars = {
    words: place.kind === 'words',
    marked: Boolean(meant),
    selection: place.kind === 'element' || place.kind === 'elements',
    slide: place.kind === 'slide',
    doc: contract === DOC_V1,
    deck: contract === PRESENTATION_V1,
    sheet: contract === SHEET_V1,
    schemaContract: contracts.schema ?? '',
  };
  const shown = place.ranges.map(({ start, end }) => folded(page.slice(start, end)));
  const request = [
    ...(meant ? [`<selected>\n${meant}\n</selected>\n`] : []),
    `<request>\n${edit.prompt}\n</request>`,
  ].join('\n');
  const user =
    place.kind === 'words'
      ? `${wordsInContext(page, place)}\n\n${request}`
      : `<page part="${place.kind === 'elements' ? 'selected elements' : place.kind === 'element' ? 'selected element' : place.kind}">\n${shown.join('\n⋯\n')}\n</page>\n\n${request}`;
  return user.length > MOST_SHOWN ? { refused: 'too_large' } : { place, vars, user };
}

/** Null when nothing of what was meant is on the page. */
export function placeOfEdit(page: string, { selection, scope }: PageEdit): EditPlace | null {
  if (selection) {
    const ranges = selectionRanges(page, selection.ids);
    if (ranges.length === 0) return null;
    const ids = ranges.map(({ id }) => id);
    const words = ranges.length === 1 ? selectedWords(page, ranges[0]!, selection) : null;
    if (words) return { kind: 'words', ranges: [words], ids };
    return { kind: ranges.length === 1 ? 'element' : 'elements', ranges, ids };
  }
  if (scope) {
    const slides = slideRanges(page);
    const slide = scope.slideId ? slides.find(({ id }) => id === scope.slideId) : slides[scope.slide - 1];
    return slide ? { kind: 'slide', ranges: [slide], ids: slide.id ? [slide.id] : [] } : null;
  }
  return { kind: 'body', ranges: [bodyRange(page)], ids: [] };
}

/** Null when the element is all that can be changed: more than words, or too many, are selected. */
function selectedWords(page: string, range: ElementRange, { words, place }: EditSelection): Span | null {
  const span = (place && wordsAt(page, range.id, place)) ?? (words ? wordsWithin(page, range, words) : null);
  const read = span && readWords(page.slice(span.start, span.end));
  return read && read.shown.length <= MOST_WORDS ? span : null;
}

function selectedText(selection: EditSelection | undefined): string {
  const text = (selection?.place?.text ?? selection?.words ?? '').trim();
  return text.length > MOST_WORDS ? `${text.slice(0, 200)} ⋯ ${text.slice(-200)}` : text;
}

/** What stands between the body's tags, or all of a page without them. */
export function bodyRange(page: string): Span {
  const tags = new TagReader(page);
  let start = 0;
  let end = page.length;
  while (tags.next()) {
    if (tags.kind === 'open' && tags.name === 'body' && start === 0) start = tags.end;
    if (tags.kind === 'close' && tags.name === 'body') end = tags.start;
  }
  return { start, end: Math.max(start, end) };
}

/** Pictures, drawings and the scripts and styles of played blocks would fill the message. */
export function folded(markup: string): string {
  const tags = new TagReader(markup);
  let shown = '';
  let from = 0;
  let isPlayed = false;
  while (tags.next()) {
    const { kind, name, nameEnd, end } = tags;
    if (name === 'section')
      isPlayed = kind === 'open' ? isPlayed || PLAYED.test(markup.slice(nameEnd, end)) : false;
    const isFolded = name === 'svg' || (isPlayed && (name === 'script' || name === 'style'));
    if (kind !== 'open' || !isFolded) continue;
    if (!findEndOf(tags, name)) break;
    shown += markup.slice(from, end) + KEPT;
    from = tags.start;
  }
  return (shown + markup.slice(from)).replace(/(["'(])data:[^"')]{200,}/gi, `$1${KEPT}`);
}

const PLAYED = /\sdata-lx-played(?=[\s=/>])/i;

/** Where the words stand in one piece of text, if only once. They are given as they are read, the page has them escaped. */
function wordsWithin(page: string, range: ElementRange, words: string): Span | null {
  const found: Span[] = [];
  const tags = new TagReader(page, range.start);
  let at = range.start;
  const wanted = oneLine(words);
  while (at < range.end) {
    const more = tags.next();
    const end = more ? Math.min(tags.start, range.end) : range.end;
    const text = page.slice(at, end);
    const pattern = new RegExp(wanted.split(' ').map(written).join('(?:\\s|&nbsp;)+'), 'g');
    for (const { index, 0: piece } of text.matchAll(pattern))
      if (oneLine(decodeHTML(piece)) === wanted)
        found.push({ start: at + index, end: at + index + piece.length });
    if (!more) break;
    at = tags.end;
  }
  return found.length === 1 ? found[0]! : null;
}

/** A word as a page may write it. */
function written(word: string): string {
  const spelled: Record<string, string> = {
    '&': '&(?:amp;)?',
    '<': '&lt;',
    '>': '(?:>|&gt;)',
    '"': '(?:"|&quot;)',
  };
  return [...word]
    .map((character) => spelled[character] ?? character.replace(/[\\^$.*+?()[\]{}|]/, '\\$&'))
    .join('');
}

function wordsInContext(page: string, { ranges, ids }: EditPlace): string {
  const [{ start, end }] = ranges as [Span];
  const [around] = selectionRanges(page, ids);
  const before = page.slice(Math.max(around!.start, start - 600), start);
  const after = page.slice(end, Math.min(around!.end, end + 600));
  return `<text>\n${before}[[${readWords(page.slice(start, end))!.shown}]]${after}\n</text>`;
}
