/**
 * Footnotes: a mark in the text, and its note below the text. The two come and go together, in one undo step, and the
 * notes stand in the order of their marks. The stylesheet of documents writes the numbers.
 *
 *   Tides<sup data-lx-fn="f1"></sup> …  <section data-lx-footnotes><p data-lx-fn-note="f1">Twice a day.</p></section>
 */
import {
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_TAB_ATTR,
  FOOTNOTE_ATTR,
  FOOTNOTE_NOTE_ATTR,
  FOOTNOTES_ATTR,
  RUNNING_ATTR,
} from '#shared/documents/document-markup.ts';
import { removeElementIds } from '#shared/page/dom/id-marks.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_MODE_DETECT__, docShellOn } from '../../core/frame/frame-state.ts';
import { besideIt, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { opInnerHTML } from '../../core/operations/inner-markup.ts';
import { pushFormatChange } from '../../core/operations/record-edit.ts';
import { newNoteKey, takeArrivedNote } from '../../editing/clipboard/copied-notes.ts';
import { deleteAcrossBlocks } from '../../editing/keys/block-deletes.ts';
import { strikeSelection } from '../../editing/review/suggestion-typing.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { changeAsStep } from '../../editing/session/text-session.ts';
import { changeAtCaret, putInLine } from '../writing/at-caret.ts';

/** Puts a mark behind what is selected, and the caret into its note. */
export function insertFootnote(): void {
  changeAtCaret('Footnote', (range, tab) => {
    if (elementOf(range.endContainer)?.closest(`[${FOOTNOTES_ATTR}], ${HEADS}, nav, pre, code`)) return;
    range.collapse(false);
    const mark = document.createElement('sup');
    mark.setAttribute(FOOTNOTE_ATTR, newNoteKey());
    mark.setAttribute('contenteditable', 'false');
    putInLine(range, mark);
    matchNotes(tab, true);
    const note = noteOf(tab, mark);
    if (note) getSelection()?.selectAllChildren(note);
    note?.scrollIntoView({ block: 'nearest' });
  });
}

/** While the person writes: what happens to the marks happens to their notes, as part of the same edit. */
export function followMarks(makesMissing: boolean): void {
  const tab = editingElement;
  if (!tab?.hasAttribute(DOC_TAB_ATTR) || !docShellOn || !__EDITOR_MODE_DETECT__) return;
  // Looking at the superscripts costs nothing while only letters are typed.
  const marks = [...tab.getElementsByTagName('sup')].flatMap((mark) =>
    mark.hasAttribute(FOOTNOTE_ATTR) && !mark.closest(COPIES) ? mark.getAttribute(FOOTNOTE_ATTR)! : [],
  );
  // A page may end among them.
  const notes = [...(knownRegion(tab, marks.length)?.children ?? [])].filter((el) => !isOverlayElement(el));
  const isMatched = marks.length === notes.length && marks.every((key, at) => keyOf(notes[at]!) === key);
  if (!isMatched) matchNotes(tab, makesMissing);
}

/** Takes away the notes whose marks have gone, in every tab, as one edit for each. */
export function reconcileFootnotes(): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn) return;
  for (const tab of document.querySelectorAll<HTMLElement>(`[${DOC_TAB_ATTR}]`)) {
    if (!orphansIn(tab).length) continue;
    if (tab === editingElement) {
      changeAsStep(LABEL, () => matchNotes(tab, false));
      continue;
    }
    const before = opInnerHTML(tab);
    matchNotes(tab, false);
    pushFormatChange(tab, before, undefined, LABEL);
    sendContentChanged(buildCssSelector(tab));
  }
}

/** Another paragraph would count as another note: Enter begins a line. Answers whether the caret was in a note. */
export function breakNoteLine(event: KeyboardEvent, host: HTMLElement): boolean {
  if (event.key !== 'Enter' || event.shiftKey || event.ctrlKey || event.metaKey || event.altKey) return false;
  const selection = getSelection()!;
  const start = selection.rangeCount ? selection.getRangeAt(0).startContainer : null;
  if (!elementOf(start)?.closest(`[${FOOTNOTE_NOTE_ATTR}]`)) return false;
  if (suggestingAs === null) deleteAcrossBlocks(host);
  else strikeSelection(host);
  return document.execCommand('insertLineBreak');
}

const LABEL = 'footnote-reconcile';
const MARK = `sup[${FOOTNOTE_ATTR}]`;
const HEADS = `[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`;
/** The header on every other page: a mark that was pasted there is the same on all of them. */
const COPIES = `[${RUNNING_ATTR}]`;

/** Where the notes of a tab were found, and how many marks it had then. */
const regions = new WeakMap<Element, { region: HTMLElement | null; marks: number }>();
/** Notes that lost their marks. A mark that is pasted again gets its own back. */
const removedNotes = new Map<string, HTMLElement>();

/** Every mark has its own note, in the marks' order, and no note is without a mark. Missing ones are made when asked to. */
function matchNotes(tab: HTMLElement, makesMissing: boolean): void {
  joinRegions(tab);
  for (const orphan of orphansIn(tab)) {
    removedNotes.set(keyOf(orphan), orphan);
    orphan.remove();
  }
  // The first one counts where two have the same key.
  const standing = new Map(
    notesIn(tab)
      .map((note) => [keyOf(note), note] as const)
      .reverse(),
  );
  const seen = new Set<string>();
  const notes = marksIn(tab).flatMap((mark) => {
    const key = mark.getAttribute(FOOTNOTE_ATTR)!;
    const isCopy = seen.has(key);
    seen.add(key);
    const known = isCopy ? null : standing.get(key);
    if (known || !makesMissing) return known ?? [];
    const note = noteFor(key);
    if (isCopy || noteWithKey(document, key)) mark.setAttribute(FOOTNOTE_ATTR, newNoteKey());
    note.setAttribute(FOOTNOTE_NOTE_ATTR, mark.getAttribute(FOOTNOTE_ATTR)!);
    return note;
  });
  const region = regionOf(tab) ?? (notes.length ? newRegion(tab) : null);
  if (!notes.length) region?.remove();
  for (const [index, note] of notes.entries()) {
    const before = notes[index - 1];
    if (before && besideIt(before, 'nextElementSibling') !== note) before.after(note);
    else if (!before && note !== region!.querySelector(`[${FOOTNOTE_NOTE_ATTR}]`)) region!.prepend(note);
  }
}

/** Two people can have put in the first note at once. */
function joinRegions(tab: Element): void {
  const [first, ...others] = tab.querySelectorAll(`:scope > [${FOOTNOTES_ATTR}]`);
  for (const region of others) {
    first!.append(...region.children);
    region.remove();
  }
}

function marksIn(tab: Element): HTMLElement[] {
  return [...tab.querySelectorAll<HTMLElement>(MARK)].filter(
    (mark) => !mark.closest(`[${FOOTNOTES_ATTR}], ${COPIES}`),
  );
}

function regionOf(tab: Element): HTMLElement | null {
  return tab.querySelector<HTMLElement>(`:scope > [${FOOTNOTES_ATTR}]`);
}

/** A long tab is not searched for each letter. */
function knownRegion(tab: Element, marks: number): HTMLElement | null {
  const known = regions.get(tab);
  if (known?.marks === marks && (!known.region || known.region.parentElement === tab)) return known.region;
  const region = regionOf(tab);
  regions.set(tab, { region, marks });
  return region;
}

function noteWithKey(place: ParentNode, key: string): HTMLElement | null {
  return place.querySelector<HTMLElement>(`[${FOOTNOTE_NOTE_ATTR}="${CSS.escape(key)}"]`);
}

function noteOf(tab: Element, mark: Element): HTMLElement | null {
  const region = regionOf(tab);
  return region && noteWithKey(region, mark.getAttribute(FOOTNOTE_ATTR)!);
}

function orphansIn(tab: Element): HTMLElement[] {
  const notes = notesIn(tab);
  if (!notes.length) return [];
  const live = new Set(marksIn(tab).map((mark) => mark.getAttribute(FOOTNOTE_ATTR)));
  return notes.filter((note) => !live.has(keyOf(note)));
}

function notesIn(tab: Element): HTMLElement[] {
  return [...(regionOf(tab)?.querySelectorAll<HTMLElement>(`[${FOOTNOTE_NOTE_ATTR}]`) ?? [])];
}

function keyOf(note: Element): string {
  return note.getAttribute(FOOTNOTE_NOTE_ATTR)!;
}

/** The note that went with its mark, the one that came with it, a copy of the one that another mark has, or an empty one. */
function noteFor(key: string): HTMLElement {
  const other = noteWithKey(document, key);
  const removed = removedNotes.get(key);
  const arrived = takeArrivedNote(key);
  removedNotes.delete(key);
  // In another document, the same note may have been changed since.
  if (!other && removed && (!arrived || arrived.textContent === removed.textContent)) return removed;
  const note = arrived ?? ((other?.cloneNode(true) ?? document.createElement('p')) as HTMLElement);
  for (const el of [note, ...note.querySelectorAll('*')]) {
    removeElementIds(el);
    el.removeAttribute('id');
  }
  if (!note.firstChild) note.append(document.createElement('br'));
  return note;
}

function newRegion(tab: HTMLElement): HTMLElement {
  const region = document.createElement('section');
  region.setAttribute(FOOTNOTES_ATTR, '');
  const footer = tab.querySelector(`:scope > [${DOC_FOOTER_ATTR}]`);
  if (footer) footer.before(region);
  else tab.append(region);
  return region;
}
