/**
 * The id that names an element for everything outside the frame: edits, the shell's copy of the page, comments,
 * collaborators. An id names one element of the page; whoever puts a copy into the page gives it a new one.
 */

import { FIELD_REF_ATTR } from '#shared/documents/document-markup.ts';
import { elementIdOf, elementsHolding, removeElementIds } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import {
  ELEMENT_ID_ATTR,
  IDENTIFIED_SELECTOR,
  LEGACY_ELEMENT_ID_ATTR,
  LEGACY_ID_ATTR_V1,
  LEGACY_ID_ATTR_V2,
} from '#shared/page/element-id.ts';
import { isBigSheetTable, isNamedInBigSheet, rowsWithoutNames } from '#shared/sheets/dom/big-sheet-table.ts';
import { cellIdsByColumn } from '#shared/sheets/dom/cell-id-by-column.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { isOverlayElement, isRuntimeWrapper } from '../frame/runtime-chrome.ts';

/** The element's id, or null. Never writes. */
export function getElementId(el: Element): string | null {
  return elementIdOf(el);
}

/** The element's id; one that has none gets a fresh one. */
export function getOrAssignElementId(el: Element): string {
  return elementIdOf(el) ?? giveFreshId(el);
}

/**
 * For whoever answers later: it still finds the element when somebody has written above it meanwhile. A selector by its place
 * would lead to another one then.
 */
export function lastingSelector(el: Element): string {
  return `[${ELEMENT_ID_ATTR}="${CSS.escape(getOrAssignElementId(el))}"]`;
}

/** An id that no element of this page has. */
export function generateVeskaruneId(): string {
  if (drawn + ID_LETTERS > random.length) {
    crypto.getRandomValues(random);
    drawn = 0;
  }
  let id = 'r';
  for (const end = drawn + ID_LETTERS; drawn < end; drawn++) id += ALPHABET[random[drawn]! % ALPHABET.length];
  return id;
}

const ID_LETTERS = 12;
/** Drawn for many at once: a format for a whole book brings ten thousand elements. */
const random = new Uint8Array(ID_LETTERS * 100);
let drawn = random.length;

/** Gives an id to everything new below an element. */
export function assignIdsToDescendants(
  el: Element,
  isInBigSheet = isBigSheetTable(el),
  unnamed = isInBigSheet ? undefined : rowsWithoutNames(el),
): void {
  let byColumn: ReadonlyMap<Element, string> | null = null;
  for (const child of el.children) {
    if (UNIDENTIFIED_TAGS.has(child.localName) || child.hasAttribute(OVERLAY_ATTR)) continue;
    if (isInBigSheet && !isNamedInBigSheet(child)) continue;
    // Spare rows and cells of a sheet get theirs once they are a part of it.
    if (child.hasAttribute(SHEET_PAD_ATTR) || child.hasAttribute(SHEET_PADCOL_ATTR)) continue;
    if (!isRuntimeWrapper(child) && !elementIdOf(child)) {
      // All windows give a new cell of a table the same id.
      const id = el.localName === 'tr' ? (byColumn ??= cellIdsByColumn(el)).get(child) : undefined;
      if (id) child.setAttribute(ELEMENT_ID_ATTR, id);
      else giveFreshId(child);
    }
    if (child.firstElementChild && !unnamed?.has(child))
      assignIdsToDescendants(child, isInBigSheet || undefined, unnamed?.size ? unnamed : undefined);
  }
}

/** Gives a fresh id to each element under the root, the root included, whose id stands elsewhere in the page too. */
export function dedupeElementIds(root: Element): void {
  for (const el of [root, ...root.querySelectorAll(IDENTIFIED_SELECTOR)]) {
    const id = elementIdOf(el);
    if (!id || isOverlayElement(el)) continue;
    if (elementsHolding(el.ownerDocument, id).length > 1) renewElementId(el);
  }
}

/** Replaces the element's id, whatever attribute held it. */
export function renewElementId(el: Element): string {
  for (const name of OLDER_ATTRS) el.removeAttribute(name);
  return giveFreshId(el);
}

/** Takes the ids off an element and everything in it. */
export function stripElementIds(el: Element): void {
  removeElementIds(el);
  for (const inner of el.querySelectorAll(IDENTIFIED_SELECTOR)) removeElementIds(inner);
}

/**
 * Makes a copy its own: its elements get fresh ids, and each `id` attribute that the page already uses is renamed
 * together with what points to it inside the copy.
 */
export function reuniqueClonedIdentities(copy: Element): void {
  const all = [copy, ...copy.querySelectorAll('*')];
  const renamed = new Map<string, string>();
  for (const el of all) {
    if (elementIdOf(el)) renewElementId(el);
    const id = el.id;
    const holder = id ? document.getElementById(id) : null;
    if (!holder || holder === el) continue;
    el.id = freshDomId(id);
    renamed.set(id, el.id);
  }
  if (renamed.size) for (const el of all) nameByNewIds(el, renamed);
}

/** Each copied element with the id it still has, for whoever must find the partner of a copied link later. */
export function captureEditorIds(
  copies: Element[],
  idAttribute: string,
): { element: Element; oldId: string }[] {
  const found: { element: Element; oldId: string }[] = [];
  for (const copy of copies) {
    for (const element of [copy, ...copy.querySelectorAll(`[${idAttribute}]`)]) {
      const oldId = element.getAttribute(idAttribute);
      if (oldId) found.push({ element, oldId });
    }
  }
  return found;
}

/** Elements that carry no id, whoever walks the page. */
export const UNIDENTIFIED_TAGS = new Set(['script', 'style', 'link', 'meta', 'br', 'hr']);

const OLDER_ATTRS = [LEGACY_ELEMENT_ID_ATTR, LEGACY_ID_ATTR_V1, LEGACY_ID_ATTR_V2];

const ALPHABET = 'abcdefghijklmnopqrstuvwxyz0123456789';

/** Attributes whose value is the `id` of another element, or a list of them. */
const POINTS_BY_ID = [
  'for',
  'aria-labelledby',
  'aria-describedby',
  'aria-controls',
  'headers',
  'list',
  'form',
  FIELD_REF_ATTR,
];

const LOCAL_ADDRESS = /(url\(\s*["']?#)([^"')\s]+)(["']?\s*\))/g;

function giveFreshId(el: Element): string {
  const id = generateVeskaruneId();
  el.setAttribute(ELEMENT_ID_ATTR, id);
  return id;
}

/** An `id` like this one that no element of the page has. */
export function freshDomId(id: string): string {
  let n = 2;
  while (document.getElementById(`${id}-${n}`)) n++;
  return `${id}-${n}`;
}

/** The values of `id` by which the element names others. */
export function idsNamedBy(el: Element): string[] {
  const listed = POINTS_BY_ID.flatMap((name) => el.getAttribute(name)?.split(/\s+/) ?? []);
  const href = el.getAttribute('href');
  const drawn = [...el.attributes].flatMap(({ value }) =>
    value.includes('url(') ? [...value.matchAll(LOCAL_ADDRESS)].map((match) => match[2]!) : [],
  );
  return [...listed, ...(href?.startsWith('#') ? [href.slice(1)] : []), ...drawn];
}

/** Whatever the element names by an id in the map is named by its new one. */
export function nameByNewIds(el: Element, renamed: Map<string, string>): void {
  for (const name of POINTS_BY_ID) {
    const value = el.getAttribute(name);
    if (value)
      el.setAttribute(
        name,
        value.replace(/\S+/g, (id) => renamed.get(id) ?? id),
      );
  }
  const href = el.getAttribute('href');
  const target = href?.startsWith('#') ? renamed.get(href.slice(1)) : undefined;
  if (target) el.setAttribute('href', `#${target}`);
  // The head of an arrow, a gradient, a clipping: "url(#id)" in any attribute of a drawing, and in styles.
  for (const { name, value } of [...el.attributes]) {
    if (!value.includes('url(')) continue;
    const followed = value.replace(LOCAL_ADDRESS, (whole, before, id, after) =>
      renamed.has(id) ? before + renamed.get(id) + after : whole,
    );
    if (followed !== value) el.setAttribute(name, followed);
  }
}
