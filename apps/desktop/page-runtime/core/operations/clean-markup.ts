/**
 * Takes everything that the editor put on a page out of markup before it leaves the frame, and gives back what the
 * editor took away. What the author wrote stays as it is.
 */

import { oneElement } from '#shared/page/dom/one-element.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import {
  DRAW_EDIT_ATTR,
  DRAW_PREV_STYLE_ATTR,
  EDITING_CLASS,
  EDITOR_ATTR_PREFIX,
  ENTERING_ATTR,
  FLASH_CLASS,
  isChromeAttrName,
  LAYOUT_NOTES,
  OVERLAY_ATTR,
  PRESSING_ATTR,
  RUNTIME_ATTR_PREFIX,
  STRIPPED_ON_SAVE,
} from '#shared/page/editor-marks.ts';
import { FROZEN_ATTR, SPACER_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR } from '#shared/sheets/pad-marks.ts';
import { stripInlineAILockOutline } from '../ai-edits/lock-look.ts';
import { layers } from '../history/layers.ts';
import { emptyDeckPlaceholders, retagFitWrappers, unwrapPresentationFitWrappers } from './fit-wrappers.ts';
import { opOuterHTML } from './outer-markup.ts';
import { cleanWithoutRows } from './rows-aside.ts';
import { giveBackTaken } from './taken-attributes.ts';

/**
 * The markup without its editor chrome, or the same text when there is none. A text that begins with a `body` tag
 * gives a body, one that begins with an `html` tag or a doctype gives the root element, and any other a fragment.
 */
export function stripTransientEditorChrome(html: string): string {
  if (html.length < LONG) return withoutChrome(html);
  const known = longOnes.find(({ written, clean }) => written === html || clean === html);
  return known?.clean ?? noteClean(withoutChrome(html), html);
}

/** Says that this markup has no chrome: it need not be looked through again. */
export function noteClean(clean: string, written = clean): string {
  if (written.length >= LONG) longOnes = [{ written, clean }, ...longOnes].slice(0, LONG_KEPT);
  return clean;
}

/** All of a long text is told several times, as a step and as a change, and can take a second to clean. */
const LONG = 500_000;
/** The text before a change and after it. */
const LONG_KEPT = 2;
let longOnes: { written: string; clean: string }[] = [];

function withoutChrome(written: string): string {
  if (!mayHoldChrome(written)) return written;
  // Most blocks that somebody writes in hold nothing else of ours: they need not be parsed.
  let html = written;
  while (LAYOUT_NOTE.test(html)) html = html.replace(LAYOUT_NOTE, '$1');
  if (!mayHoldChrome(html)) return html;
  return html.length < LONG ? clean(html) : cleanWithoutRows(html, (row) => !mayHoldChrome(row), clean);
}

function clean(html: string): string {
  return WHOLE_DOCUMENT.test(html) ? cleanDocument(html) : cleanFragment(html);
}

/** Cheap to ask of every text that leaves the frame; nearly all of them hold none. */
export function mayHoldChrome(html: string): boolean {
  return CHROME_WORDS.test(html);
}

/**
 * Takes the editor's own attributes, classes and inline declarations off one element of a detached copy, and puts its
 * event attributes and addresses back.
 */
export function cleanEditorChromeFrom(el: Element): void {
  if (!el.hasAttributes()) return;
  const held = el.getAttribute(ENTERING_ATTR);
  if (held !== null) el.innerHTML = held;
  giveBackTaken(el);
  if (el.hasAttribute(DRAW_EDIT_ATTR)) closeDrawing(el);
  if (el.hasAttribute(FROZEN_ATTR)) stripFrozenPlace(el);
  if (el.classList.contains(EDITING_CLASS) || el.classList.contains(FLASH_CLASS)) {
    el.classList.remove(EDITING_CLASS, FLASH_CLASS);
    if (!el.classList.length) el.removeAttribute('class');
  }
  if (el.hasAttribute(NO_SPELLCHECK_ATTR)) el.removeAttribute('spellcheck');
  for (const name of el.getAttributeNames()) {
    // An equation or a signature line is written as not editable; only what opens an element for typing is ours.
    if (name === 'contenteditable' && el.getAttribute(name)?.toLowerCase() === 'false') continue;
    if (isChromeAttrName(name)) el.removeAttribute(name);
  }
  if (el.hasAttribute('style')) {
    stripInlineAILockOutline(el);
    stripHiddenCaret(el);
    dropEmptyStyle(el);
  }
}

/** Takes the grid and the frame off a drawing that is open. Its style is its author's again, letter for letter. */
export function closeDrawing(drawing: Element): void {
  const style = drawing.getAttribute(DRAW_PREV_STYLE_ATTR);
  if (style) drawing.setAttribute('style', style);
  else if (style !== null) drawing.removeAttribute('style');
  for (const name of [DRAW_EDIT_ATTR, DRAW_PREV_STYLE_ATTR, 'draggable']) drawing.removeAttribute(name);
}

/**
 * Takes off a `style` attribute with nothing in it. It must be asked for first: Chromium writes the attribute only when
 * somebody reads it, and does not remove what it has yet to write.
 */
export function dropEmptyStyle(el: Element): void {
  if (el.getAttribute('style') === '') el.removeAttribute('style');
}

/** On elements whose spell check the editor switched off itself. */
export const NO_SPELLCHECK_ATTR = `${EDITOR_ATTR_PREFIX}nospell`;

const CHROME_WORDS = new RegExp(
  [
    EDITING_CLASS,
    FLASH_CLASS,
    'contenteditable',
    EDITOR_ATTR_PREFIX,
    RUNTIME_ATTR_PREFIX,
    OVERLAY_ATTR,
    DRAW_EDIT_ATTR,
    PRESSING_ATTR,
    // Older marks of the editor, but not the older element ids.
    'data-veskarune-(?!ele-id|id\\b)',
    'data-veska-rune-(?!ele-id)',
    'data-push-history',
    'data-undo-debug',
    'data-lx-affordance',
    'transform-origin',
    'dashed',
    'caret-color:\\s*transparent',
    // What is left where a style was tried and taken back.
    'style=""',
  ].join('|'),
  'i',
);

/** In the first tag, behind other attributes. */
const LAYOUT_NOTE = new RegExp(
  `^(<[a-z][a-z0-9]*(?: [^\\s"'<>=/]+="[^"]*")*?) (?:${Object.values(LAYOUT_NOTES).join('|')})="[^"]*"`,
);

const WHOLE_DOCUMENT = /^\s*(<(body|html)[\s>]|<!doctype)/i;

function cleanDocument(html: string): string {
  const doc = parsePage(retagFitWrappers(html));
  try {
    if (!doc.body) return html;
    cleanTree(doc, doc.body);
    return /^\s*<body/i.test(html) ? doc.body.outerHTML : doc.documentElement.outerHTML;
  } finally {
    releaseParsedDocument(doc);
  }
}

function cleanFragment(html: string): string {
  const scratch = document.createElement('template').content;
  const renamed = retagFitWrappers(html);
  const one = oneElement(scratch.ownerDocument, renamed);
  const holder = scratch.ownerDocument.createElement('div');
  if (one) holder.append(one);
  else {
    const parsed = scratch.ownerDocument.createElement('template');
    parsed.innerHTML = renamed;
    holder.append(parsed.content);
  }
  if (!holder.firstElementChild) return html;
  scratch.append(holder);
  cleanTree(scratch, holder);
  const cleaned = opOuterHTML(holder).slice('<div>'.length, -'</div>'.length);
  for (const track of holder.querySelectorAll('track')) track.remove();
  return cleaned;
}

/** `root` holds what is cleaned, `inside` is the part of it that people write in. */
function cleanTree(root: ParentNode, inside: Element): void {
  for (const chrome of root.querySelectorAll(STRIPPED_ON_SAVE)) {
    const around = chrome.parentElement;
    chrome.remove();
    // A row that the runtime draws between the groups of a table gets one of its own when it is read. That of a sheet is its author's.
    const isOfSheet = chrome.hasAttribute(SHEET_PAD_ATTR) || chrome.hasAttribute(SPACER_ATTR);
    const isOwn = around?.localName === 'tbody' && !isOfSheet;
    if (isOwn && !around.hasAttributes() && !around.hasChildNodes()) around.remove();
  }
  layers.joinColumnParts(root);
  layers.unwrapFindMarks(inside);
  layers.unwrapFontPreview(inside);
  emptyDeckPlaceholders(root);
  unwrapPresentationFitWrappers(inside);
  for (const el of root.querySelectorAll('*')) cleanEditorChromeFrom(el);
}

/** How far from the edge of the window a frozen cell stays. */
function stripFrozenPlace(el: Element): void {
  for (const side of ['top', 'left']) (el as HTMLElement).style.removeProperty(side);
  dropEmptyStyle(el);
}

/** Older versions hid the caret of an element while it was edited. */
function stripHiddenCaret(el: Element): void {
  const { style } = el as HTMLElement;
  if (style?.caretColor !== 'transparent') return;
  style.removeProperty('caret-color');
  dropEmptyStyle(el);
}
