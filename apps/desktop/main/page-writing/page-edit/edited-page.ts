// Makes the edited page of a model's reply. The reply is taken whole or not at all, and changes nothing outside its place.

import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { TagReader } from '#shared/page/markup-tags.ts';
import { type ElementRange, selectionRanges } from '#shared/page/patch/element-range.ts';
import { keepOwnElementIds } from '#shared/page/patch/own-element-ids.ts';
import { CLOSE, MID, OPEN, type PatchBlock } from '#shared/page/patch/patch-reply.ts';
import { applyPatchWithRepair } from '#shared/page/patch/patch-with-repair.ts';
import { closeCutSearchTags, readDeviceBlocks } from '#shared/page/patch/repair-reply.ts';
import {
  applyInSelection,
  dropOutsideSelection,
  onlySelectionChanged,
} from '#shared/page/patch/selection-edit.ts';
import { confineToSlide, slideRanges } from '#shared/page/patch/slide-edit.ts';
import { cleanWordsReply } from '#shared/page/patch/words-reply.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { removeDuplicateInlineScripts } from '../mends/duplicate-scripts.ts';
import { declareFluidRows } from '../mends/fluid-rows.ts';
import { formControls } from '../mends/form-controls.ts';
import { dedupePageStyles, ensureContractAssets, ensureSlideMarkers } from '../mends/page-fix-ups.ts';
import { type Document, elementsIn, parsePage, placeOf } from '../source/page-tree.ts';
import { applySplices } from '../source/tag-splices.ts';
import { REFUSAL } from '../suggestions/reply-screens.ts';
import { bodyRange, type EditPlace, folded, type PageEdit, placeOfEdit } from './edit-frame.ts';
import { restoreLineEnds, toLineFeeds } from './line-ends.ts';
import { pageHarm } from './page-guard.ts';
import { readWords, writeWords } from './selected-words.ts';

export type EditedPage =
  | { outcome: 'edited'; html: string; edits: number; via: 'patch' | 'document' | 'words'; changed: string[] }
  /** The page is right as it is; the model may say why. */
  | { outcome: 'same'; note?: string }
  | { outcome: 'failed'; code: 'unreadable' | 'no_match' | 'outside' | 'damaged' | 'cut' | 'gone' };

type Made = { html: string; edits: number; via: 'patch' | 'document' | 'words' };
type Failed = Extract<EditedPage, { outcome: 'failed' }>;

const MOST_REPAIRS = 3;
const MOST_NOTE = 240;
/** A longer answer of words is cut. */
const MOST_WORDS = 4000;
/** Between selected elements that are edited together. No quote reaches over it. */
const GAP = '\n\0\n';

const failed = (code: Failed['code']): Failed => ({ outcome: 'failed', code });

export async function editedPageOf(source: string, edit: PageEdit, reply: string): Promise<EditedPage> {
  const page = toLineFeeds(source);
  const place = placeOfEdit(page, edit);
  if (!place) return failed('gone');
  const made = await makeEdit(page, place, reply);
  if ('outcome' in made) return made;
  const html = place.kind === 'body' ? withMends(page, made.html) : made.html;
  if (html === page) return { outcome: 'same' };
  const trees = [parsePage(page), parsePage(html)] as const;
  if (pageHarm(page, html, trees, edit.prompt)) return failed('damaged');
  return {
    outcome: 'edited',
    edits: made.edits,
    via: made.via,
    changed: changedIds([page, html], trees),
    html: restoreLineEnds(source, html),
  };
}

async function makeEdit(page: string, place: EditPlace, reply: string): Promise<Made | EditedPage> {
  if (place.kind === 'words') return withWords(page, place, reply);
  const { parsed } = readDeviceBlocks(reply);
  if (parsed.kind === 'document') return withDocument(page, place, parsed.html);
  if (parsed.kind === 'patch') return withBlocks(page, place, parsed.blocks);
  const note = noteIn(reply);
  const isNote = note && ![OPEN, CLOSE, `\n${MID}`].some((mark) => reply.includes(mark));
  return isNote ? { outcome: 'same', note: shortNote(note) } : failed('unreadable');
}

/** New words are text. A few marks may stand in them, and those that the old ones had. */
function withWords(page: string, { ranges }: EditPlace, reply: string): Made | EditedPage {
  const [{ start, end }] = ranges as [{ start: number; end: number }];
  const old = readWords(page.slice(start, end))!;
  const words = cleanWordsReply(reply, old.shown);
  if (!words) return failed('unreadable');
  if (words.length >= MOST_WORDS) return failed('cut');
  const said = /^\s*NOTE:/i.test(old.shown) ? undefined : noteIn(reply);
  const refusal = REFUSAL.test(words) && !REFUSAL.test(old.shown) ? words : undefined;
  const note = said ?? refusal;
  if (note) return { outcome: 'same', note: shortNote(note) };
  const fitting = isWithinSentence(old.shown, page.slice(end, end + 200)) ? words.replace(/[.。]$/, '') : words;
  return { html: page.slice(0, start) + writeWords(fitting, old) + page.slice(end), edits: 1, via: 'words' };
}

/** Models end what they write with a full stop, also in the middle of a sentence. */
function isWithinSentence(old: string, after: string): boolean {
  const rest = after.replace(/<\/?(?:a|b|i|u|s|em|strong|span|mark|small|code)\b[^<>]*>/gi, '');
  return !/[.!?…。！？]$/.test(old.replace(/<[^<>]*>/g, '')) && /^\s*[\p{L}\p{N}.,;:)。，；：]/u.test(rest);
}

/** Why a model has changed nothing. */
function noteIn(reply: string): string | undefined {
  return /^\s*NOTE:\s*(\S[\s\S]*)$/i.exec(reply)?.[1];
}

function shortNote(note: string): string {
  return oneLine(note).slice(0, MOST_NOTE);
}

async function withBlocks(page: string, place: EditPlace, written: PatchBlock[]): Promise<Made | EditedPage> {
  const { blocks } = keepOwnElementIds(closeCutSearchTags(written).blocks);
  const apply = (currentHtml: string, some: PatchBlock[]) =>
    applyPatchWithRepair({
      currentHtml,
      blocks: some,
      tag: '',
      ms: 0,
      maxRepairs: MOST_REPAIRS,
      log: { warn() {} },
    });
  if (place.kind === 'elements') {
    const { ranges } = place;
    const inside = dropOutsideSelection(page, blocks, ranges).blocks;
    if (inside.length === 0) return failed('outside');
    // The model was shown these elements alone: what it quotes may stand elsewhere, too.
    const shown = ranges.map(({ start, end }) => page.slice(start, end));
    const result = await apply(shown.join(GAP), inside);
    if (!result) return failed('no_match');
    const behind = ranges.map(({ end }, at) => page.slice(end, ranges[at + 1]?.start));
    const parts = result.html.split(GAP).map((part, at) => part + (behind[at] ?? ''));
    const html = page.slice(0, ranges[0]!.start) + parts.join('');
    if (!onlySelectionChanged(page, html, ranges)) return failed('outside');
    return { html, edits: result.applied, via: 'patch' };
  }
  const inOne = place.kind === 'element' ? applyInSelection(page, blocks, place.ranges, place.ids) : null;
  if (inOne) return { html: inOne.html, edits: inOne.applied, via: 'patch' };
  const [{ start, end }] = place.ranges as [{ start: number; end: number }];
  const result = await apply(page.slice(start, end), blocks);
  if (!result)
    return failed(
      blocks.every(({ search }) => search.trim() && page.includes(search)) ? 'outside' : 'no_match',
    );
  return { html: page.slice(0, start) + result.html + page.slice(end), edits: result.applied, via: 'patch' };
}

/** Of a whole page only what the model was shown counts. */
function withDocument(page: string, place: EditPlace, html: string): Made | EditedPage {
  if (!/<\/html\s*>\s*$/i.test(html)) return failed('cut');
  if (endsOfPage(html) !== 1) return failed('damaged');
  const shown = place.ranges.map(({ start, end }) => page.slice(start, end));
  if (shown.some((part) => folded(part) !== part)) return failed('damaged');
  const parts = newParts(page, place, html);
  if (!parts) return failed('gone');
  if (formControls(parts.join('')) < formControls(shown.join(''))) return failed('damaged');
  const splices = place.ranges.map(({ start, end }, at) => ({ start, end, text: parts[at]! }));
  const edits = splices.filter(({ start, end, text }) => page.slice(start, end) !== text).length;
  return { html: applySplices(page, splices), edits, via: 'document' };
}

/** More than one when the model has begun anew or gone on behind the end. */
function endsOfPage(html: string): number {
  const tags = new TagReader(html);
  let ends = 0;
  while (tags.next()) if (tags.kind === 'close' && tags.name === 'html') ends++;
  return ends;
}

/** The same places in the new page; null when one is missing. */
function newParts(page: string, { kind, ids, ranges }: EditPlace, html: string): string[] | null {
  if (kind === 'body') {
    const { start, end } = bodyRange(html);
    return [html.slice(start, end)];
  }
  if (kind === 'slide') {
    const [{ start, end }] = ranges as [{ start: number; end: number }];
    const [old, now] = [slideRanges(page), slideRanges(html)];
    // The model was shown one slide, and may have written only that one.
    if (now.length === 1) return [html.slice(now[0]!.start, now[0]!.end)];
    if (!ids[0] && now.length !== old.length) return null;
    const number = old.findIndex((slide) => slide.start === start) + 1;
    const confined = confineToSlide(page, html, number, ids[0]);
    return confined.ok ? [confined.html.slice(start, end - page.length || undefined)] : null;
  }
  const found: ElementRange[] = selectionRanges(html, ids);
  const parts = ids.flatMap((id) => {
    const range = found.find((one) => one.id === id);
    return range ? html.slice(range.start, range.end) : [];
  });
  return parts.length === ranges.length ? parts : null;
}

/** Only what the edit brought is mended: a page's older faults are its author's. */
function withMends(before: string, after: string): string {
  const mends = [
    removeDuplicateInlineScripts,
    declareFluidRows,
    (html: string) => dedupePageStyles(html),
    (html: string) => ensureSlideMarkers(html),
    (html: string) => ensureContractAssets(html),
  ];
  return mends.reduce((html, mend) => (mend(before) === before ? mend(html) : html), after);
}

/** The innermost elements with ids whose text is another one. */
function changedIds(pages: readonly [string, string], trees: readonly [Document, Document]): string[] {
  const [before, after] = trees.map((tree, at) =>
    elementsIn(tree, `[${ELEMENT_ID_ATTR}]`).flatMap((element) => {
      const place = placeOf(element);
      const id = element.attribs[ELEMENT_ID_ATTR]!;
      return place ? { id, ...place, text: pages[at]!.slice(place.startOffset, place.endOffset) } : [];
    }),
  );
  const known = new Map(before!.map(({ id, text }) => [id, text]));
  const changed = after!.filter(({ id, text }) => known.get(id) !== text);
  return changed
    .filter(
      (one, at) =>
        !changed.some(
          (other, n) => n > at && other.startOffset >= one.startOffset && other.endOffset <= one.endOffset,
        ),
    )
    .map(({ id }) => id);
}
