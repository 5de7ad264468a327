/**
 * In a page whose scripts draw, the person's changes are put into a newer version twice: what they have written into its markup, of which
 * the shell hears, and then that into what stands on the screen, with all that was drawn there.
 */
import type { ContentReport } from '#shared/frame/content-report.ts';
import { elementIdOf, elementsHolding, idsIn } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isTypingNow } from '../history/cut-typing.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { withoutMarks } from '../operations/inner-markup.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { putInner } from '../operations/put-inner.ts';
import { followAttributes } from '../operations/settle-children.ts';
import { blocksOf } from './blocks.ts';
import { cleanInner, type KeptTyping, keepTyping, nameNewParagraphs } from './kept-typing.ts';
import type { LeftTyping } from './left-typing.ts';
import { mergeDrawing, mergeTyping } from './merge-typing.ts';
import type { ChangedPlace } from './own-changes.ts';
import { withOneValueEach } from './own-values.ts';
import { arrangeAsShown, holderOf, leaveUnchangedParts } from './unchanged-parts.ts';
import type { VersionBefore } from './version-before.ts';
import { noteMerged, readWritten, tellWrittenAgain } from './written-here.ts';

export interface MergedChanges {
  /** The element that is being typed in, or what holds it. */
  kept: KeptTyping | null;
  left: LeftTyping[];
}

/** Changes `incoming`, and the version before, which both sides have started from. */
export function mergeWritten(
  places: readonly ChangedPlace[],
  editing: HTMLElement | null,
  before: VersionBefore,
  incoming: Document,
): MergedChanges {
  const told = new Map(places.map((place) => [place, null as ContentReport | null]));
  const written = readWritten(before.page);
  const around = places.filter(({ el }) => el.contains(editing));
  const home = around.find(({ el }) => around.every((other) => el.contains(other.el)));
  const merged = places.flatMap((place) => mergePlace(place, before, written, place === home) ?? []);
  for (const { place, old, mine, isNew, rest } of merged) {
    if (isNew) told.set(place, reportOf(place.counterpart, rest));
    putInner(old, mine);
  }
  // From here on, the version before is what the person has made of it, and both are as the scripts have arranged the page.
  forgetDrawnInDeleted(before.page, incoming, editing);
  arrangeAsShown(before.page.body, incoming.body);
  let kept: KeptTyping | null = null;
  const left: LeftTyping[] = [];
  for (const [place, report] of told) {
    const { key, counterpart } = place;
    const remoteInner = cleanInner(counterpart);
    if (place === home) {
      const old = before.elementOf(counterpart, key);
      const known = old && { inner: cleanInner(old), exact: true, newer: remoteInner };
      kept = { ...keepTyping(place, known, isTypingNow()), told: report };
    } else if (report) left.push({ key, remoteInner, told: report });
  }
  leaveUnchangedParts(document.body, before.page.body, incoming.body, editing);
  return { kept, left };
}

/** What a script has drawn in an element that others have deleted would look like a reason to keep it. */
function forgetDrawnInDeleted(before: Document, incoming: Document, editing: Element | null): void {
  const left = idsIn(incoming.body);
  for (const id of idsIn(before.body)) {
    const [live] = left.has(id) ? [] : liveElementsByIds([id]);
    const was = live && elementsHolding(before, id)[0];
    // What is being entered in a sheet's cell is in no version.
    if (!live || !was || live.contains(editing)) continue;
    followAttributes(live, was);
    putInner(live, cleanInner(was));
  }
}

/** Puts the writing into one place of the newer version. Null for a place that the version before didn't have. */
function mergePlace(
  place: ChangedPlace,
  before: VersionBefore,
  written: (live: Element, was: Element) => Element,
  isEdited: boolean,
) {
  const { el, key, counterpart } = place;
  const [old, was] = [before.elementOf(counterpart, key), before.innerOf(counterpart, key)];
  if (!old || !was) return null;
  const marked = cleanInner(written(el, old));
  const mine = withoutMarks(marked);
  const rest = mine === was.inner ? null : restOfMoved(place, old, before.page);
  if (rest && mergeParted([counterpart, rest], old, marked, isEdited))
    return { place, old, mine, isNew: true, rest };
  const theirs = was.newer ?? cleanInner(counterpart);
  const texts = withOneValueEach(place, [was.inner, isEdited ? marked : mine, theirs]);
  const merge = el.matches('[data-lx-draw]') ? mergeDrawing : mergeTyping;
  const merged = mine === was.inner ? null : merge(...texts, true, isEdited && isTypingNow(), was.kept);
  const isNew = merged !== null && withoutMarks(merged) !== theirs;
  if (isNew) {
    putInner(counterpart, withoutMarks(merged));
    nameNewParagraphs(counterpart, merged);
    noteMerged(key, theirs, cleanInner(counterpart));
  }
  return { place, old, mine, isNew, rest: null };
}

/** A script has moved the line, and a colleague has parted it: what has come behind it in the file has words of it. */
function restOfMoved({ el, counterpart }: ChangedPlace, old: Element, before: Document): Element | null {
  const next = counterpart.nextElementSibling;
  const id = next && elementIdOf(next);
  const isMoved = el.parentElement && holderOf(el) !== holderOf(counterpart);
  if (!id || !isMoved || elementsHolding(before, id).length || liveElementsByIds([id]).length) return null;
  const [was, left] = [old, counterpart].map((line) => new Set(wordsIn(line)));
  const words = wordsIn(next);
  return words.filter((word) => was!.has(word) && !left!.has(word)).length * 2 > words.length ? next : null;
}

function wordsIn({ textContent }: Element): string[] {
  return textContent.match(/[^\s\u200b]+/g) ?? [];
}

/** What was written in the line since goes along with the words that it stands behind. */
function mergeParted(
  halves: readonly [Element, Element],
  old: Element,
  mine: string,
  isEdited: boolean,
): boolean {
  const line = (inner: string) => {
    const [start, end] = opOuterHTML(old.cloneNode(false) as Element).split(/(?=<\/[^>]*>$)/);
    return start + inner + end;
  };
  const theirs = halves.map(opOuterHTML).join('');
  const isWriting = isEdited && isTypingNow();
  const merged = mergeTyping(line(cleanInner(old)), line(mine), theirs, true, isWriting);
  const parts = merged === null ? [] : blocksOf(withoutMarks(merged));
  if (parts.length !== 2 || !parts.every(({ id }, at) => id === elementIdOf(halves[at]!))) return false;
  for (const [at, half] of halves.entries()) {
    const before = cleanInner(half);
    putInner(half, cleanInner(oneElement(half.ownerDocument, parts[at]!.markup)!));
    noteMerged(parts[at]!.id, before, cleanInner(half));
  }
  return true;
}

/** The shell has a version of its own, and asks what the person has written there. */
export function tellOfWritten(version: Document): ContentReport {
  const written = readWritten(version)(document.body, version.body);
  tellWrittenAgain();
  return { selector: 'body', html: withoutMarks(opOuterHTML(written)), isWritten: true };
}

function reportOf(counterpart: Element, rest: Element | null): ContentReport {
  const elementId = elementIdOf(counterpart);
  if (counterpart.localName === 'body' || !elementId)
    return { selector: 'body', html: opOuterHTML(counterpart.ownerDocument.body), isWritten: true };
  const elements = [counterpart, ...(rest ? [rest] : [])].map((el) => ({
    elementId: elementIdOf(el)!,
    outerHTML: opOuterHTML(el),
  }));
  return { selector: `[${ELEMENT_ID_ATTR}="${elementId}"]`, elements, isWritten: true };
}
