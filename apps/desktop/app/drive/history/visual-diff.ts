// What a person sees differ between two versions of a page: which elements were reworded, restyled, added and removed.

import { releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { isEditorStateAttr, stripVolatileEditorAttrs } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { annotate, type ChangeKind } from './annotate-page.ts';
import {
  type ComparableEntry,
  collect,
  describeTarget,
  type ElementRole,
  isComparable,
  isWorkedOut,
} from './page-elements.ts';

export interface VisualChange {
  kind: ChangeKind;
  /** "page": its style sheet, not an element of it. */
  role: ElementRole | 'page';
  label: string;
}

export interface VisualDiff {
  /** There is no earlier version to compare with. */
  firstVersion: boolean;
  identical: boolean;
  changes: VisualChange[];
}

export const CHANGE_GROUPS = ['reworded', 'restyled', 'added', 'removed'] as const;
export type ChangeGroup = (typeof CHANGE_GROUPS)[number];

export interface ChangeSummary extends Record<ChangeGroup, number> {
  total: number;
  /** How many of the four counts are above 0. */
  kinds: number;
  /** The only change, when there is exactly one. */
  headline: VisualChange | null;
}

export function summarize(changes: readonly VisualChange[]): ChangeSummary {
  const count = (...kinds: ChangeKind[]): number => changes.filter(({ kind }) => kinds.includes(kind)).length;
  const groups = {
    reworded: count('text'),
    restyled: count('style', 'attr'),
    added: count('added'),
    removed: count('removed'),
  };
  return {
    ...groups,
    total: changes.length,
    kinds: CHANGE_GROUPS.filter((group) => groups[group] > 0).length,
    headline: changes.length === 1 ? changes[0]! : null,
  };
}

/** The differences, and the newer page with its changes marked. Null as the older page: the newer one is the first. */
export function comparePages(older: string | null, newer: string): { diff: VisualDiff; annotated: string } {
  const [before, after] = [older ?? '', newer].map((html) =>
    new DOMParser().parseFromString(html, 'text/html'),
  );
  try {
    if (older === null) {
      const diff = { firstVersion: true, identical: false, changes: [] };
      return { diff, annotated: annotate(after!, new Map(), []) };
    }
    return compareDocuments(before!, after!);
  } finally {
    for (const doc of [before, after]) releaseParsedDocument(doc!);
  }
}

function compareDocuments(before: Document, after: Document): { diff: VisualDiff; annotated: string } {
  const [olderOnes, newerOnes] = [collect(before), collect(after)];
  const pairing = pairUp(olderOnes, newerOnes);
  const origins = new Map([...pairing].map(([old, now]) => [now, old]));
  const marks = new Map<Element, ChangeKind>();
  const isNew = new Set<Element>();
  for (const { el } of newerOnes) {
    const origin = origins.get(el);
    if (!origin) isNew.add(el);
    const kind = origin ? changeOf(origin, el) : isInsideOneOf(isNew, el) ? null : 'added';
    if (kind) marks.set(el, kind);
  }
  const gone = new Set(olderOnes.map(({ el }) => el).filter((el) => !pairing.has(el)));
  const removed = [...gone].filter((el) => !isInsideOneOf(gone, el));

  const changes = [...marks].map(([el, kind]): VisualChange => ({ kind, ...describeTarget(el) }));
  const firstRemoved = changes.length;
  changes.push(...removed.map((el): VisualChange => ({ kind: 'removed', ...describeTarget(el) })));
  if (styleSheetsOf(before) !== styleSheetsOf(after)) changes.push({ kind: 'style', role: 'page', label: '' });
  const numbers = new Map([...marks.keys()].map((el, number) => [el, number]));
  const held = new Map(pairing).set(before.body, after.body);
  return {
    diff: { firstVersion: false, identical: changes.length === 0, changes },
    annotated: annotate(after, marks, removed, numbers, firstRemoved, held),
  };
}

/** By element id, then by what they hold, then by where they stand: each step takes only what is left. */
function pairUp(olderOnes: ComparableEntry[], newerOnes: ComparableEntry[]): Map<Element, Element> {
  const pairs = new Map<Element, Element>();
  const taken = new Set<Element>();
  const pairBy = (keyOf: (entry: ComparableEntry) => string | null): void => {
    const waiting = Map.groupBy(
      newerOnes.filter(({ el }) => !taken.has(el)),
      keyOf,
    );
    for (const entry of olderOnes) {
      const key = pairs.has(entry.el) ? null : keyOf(entry);
      const match = key && waiting.get(key)?.shift()?.el;
      if (!match) continue;
      pairs.set(entry.el, match);
      taken.add(match);
    }
  };
  pairBy(({ el, id }) => id && `${el.localName} ${id}`);
  // Of several with the same words, each is first of all the one that stands where it stood.
  pairBy(({ el, path }) => withWords(path, el));
  pairBy(({ el }) => withWords(el.localName, el));
  // An empty line or cell is the one that stands behind the same thing as before, and looks the same.
  const places = new Map(newerOnes.map(({ el }, place) => [el, place]));
  for (const [place, { el, id }] of olderOnes.entries()) {
    const before = place > 0 && !pairs.has(el) && pairs.get(olderOnes[place - 1]!.el);
    const next = before && newerOnes[places.get(before)! + 1];
    if (!next || taken.has(next.el) || (id && next.id) || next.el.localName !== el.localName) continue;
    if (changeOf(el, next.el)) continue;
    pairs.set(el, next.el);
    taken.add(next.el);
  }
  // Two that carry different ids are two things, wherever they stand.
  const standing = new Map(newerOnes.filter(({ el }) => !taken.has(el)).map((entry) => [entry.path, entry]));
  for (const { el, id, path } of olderOnes) {
    const match = pairs.has(el) ? undefined : standing.get(path);
    if (match && !(id && match.id)) pairs.set(el, match.el);
  }
  return pairs;
}

/** Empty for an element without words. */
function withWords(key: string, el: Element): string {
  const text = oneLine(el.textContent ?? '');
  return text && `${key} ${text}`;
}

function styleSheetsOf(doc: Document): string {
  const styles = [...doc.querySelectorAll('style, link[rel~="stylesheet"]')];
  return styles.map((el) => oneLine(el.getAttribute('href') ?? el.textContent ?? '')).join('\n');
}

function isInsideOneOf(elements: ReadonlySet<Element>, el: Element): boolean {
  for (let above = el.parentElement; above; above = above.parentElement) if (elements.has(above)) return true;
  return false;
}

function changeOf(before: Element, after: Element): ChangeKind | null {
  const [was, is] = [ownContent(before), ownContent(after)];
  if (oneLine(was.text) !== oneLine(is.text)) return 'text';
  if (was.look !== is.look) return 'style';
  return was.attributes === is.attributes ? null : 'attr';
}

/** What is the element's own: not what the comparable elements inside it hold. */
function ownContent(el: Element): { text: string; look: string; attributes: string } {
  const own = { text: '', look: '', attributes: '' };
  const add = (node: Element): void => {
    for (const { name, value } of [...node.attributes].sort((a, b) => (a.name < b.name ? -1 : 1))) {
      if (isEditorStateAttr(name)) continue;
      const part = `${name}=${oneLine(value)};`;
      if (name === 'style' || name === 'class') own.look += part;
      else own.attributes += part;
    }
    for (const child of isWorkedOut(node) ? [] : node.childNodes) {
      if (child.nodeType === Node.TEXT_NODE) own.text += child.nodeValue;
      if (child.nodeType !== Node.ELEMENT_NODE) continue;
      const inner = child as Element;
      if (isComparable(inner)) own.text += ' ';
      else if (inner.closest('svg')) own.look += stripVolatileEditorAttrs(inner.outerHTML);
      else if (!/^(?:script|style|template|noscript)$/.test(inner.localName)) {
        own.look += `<${inner.localName}>`;
        add(inner);
      }
    }
  };
  add(el);
  return own;
}
