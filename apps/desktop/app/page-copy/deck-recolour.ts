// Turns the colours of a page's text or of its copy, and remembers what it changed so that the person can take it back.
// Where somebody has chosen another colour since, that one stays.
import type { ContentReport } from '#shared/frame/content-report.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { COLOUR_ATTRS, cleanRotation, type HueRotation, recolour } from '#shared/page/hue-rotation.ts';
import { COLOUR_ATTRIBUTE, STYLE_ELEMENT } from './deck-look.ts';
import { holdersOf } from './id-index.ts';
import { beforeChange } from './source-text.ts';

export interface RecolourChange {
  /** Null once another page's copy has been recoloured: the journal keeps no closed page in memory. */
  node: Element | null;
  /** Null for the text of a style element. */
  attr: string | null;
  id: string | null;
  before: string;
  after: string;
}

export function recolourHtml(html: string, rotation: HueRotation | null | undefined): string {
  if (!rotation?.delta) return html;
  return html
    .replace(STYLE_ELEMENT, (_all, start, css, end) => start + recolour(css, rotation) + end)
    .replace(COLOUR_ATTRIBUTE, (_all, name, value) => name + recolour(value, rotation));
}

/** Takes over what the frame tells of its colours: the rotation of a deck's theme, or null when the person has taken that theme back. */
export function landColours(doc: Document, told: ContentReport): void {
  const rotation = cleanRotation(told.recolour);
  if (rotation) recolourDocument(doc, rotation, told.recolourId);
  else if (told.recolour === null && told.recolourId) revertRecolour(doc, told.recolourId);
}

/** Answers how many styles and attributes have changed. They can be put back under `journalId`. */
export function recolourDocument(doc: Document, rotation: HueRotation, journalId?: string | null): number {
  if (!rotation?.delta) return 0;
  beforeChange(doc);
  const changes: RecolourChange[] = [];
  const turn = (node: Element, attr: string | null): void => {
    const before = readAt(node, attr);
    const after = recolour(before, rotation);
    if (after === before) return;
    write(node, attr, after);
    changes.push({ node, attr, id: attr && elementIdOf(node), before, after });
  };
  for (const style of doc.querySelectorAll('style')) turn(style, null);
  for (const el of doc.querySelectorAll(COLOURED)) {
    for (const attr of COLOUR_ATTRS) if (el.hasAttribute(attr)) turn(el, attr);
  }
  if (journalId && changes.length) remember(journalId, changes, doc);
  return changes.length;
}

/** Answers how many values it has put back. Each journal id can be taken back once. */
export function revertRecolour(doc: Document, journalId: string): number {
  const changes = journal.get(journalId) ?? [];
  journal.delete(journalId);
  if (changes.length) beforeChange(doc);
  return changes.filter((change) => {
    const node = placeOf(doc, change);
    if (!node || readAt(node, change.attr) !== change.after) return false;
    write(node, change.attr, change.before);
    return true;
  }).length;
}

const COLOURED = `:is(${COLOUR_ATTRS.map((name) => `[${name}]`).join(',')}):not(style, script)`;
const MOST_ENTRIES = 200;

const journal = new Map<string, RecolourChange[]>();

function remember(journalId: string, changes: RecolourChange[], doc: Document): void {
  for (const change of [...journal.values()].flat()) if (change.node?.ownerDocument !== doc) change.node = null;
  journal.delete(journalId);
  journal.set(journalId, changes);
  if (journal.size > MOST_ENTRIES) journal.delete(journal.keys().next().value!);
}

/** A copy that was read anew has other nodes: attributes are found by their element's id, styles by their text. */
function placeOf(doc: Document, { node, attr, id, after }: RecolourChange): Element | undefined {
  if (node?.isConnected && node.ownerDocument === doc) return node;
  if (attr === null) return [...doc.querySelectorAll('style')].find((style) => style.textContent === after);
  return id ? holdersOf(doc, id)[0] : undefined;
}

function readAt(node: Element, attr: string | null): string {
  return (attr === null ? node.textContent : node.getAttribute(attr)) ?? '';
}

function write(node: Element, attr: string | null, value: string): void {
  if (attr === null) node.textContent = value;
  else node.setAttribute(attr, value);
}
