// Writes what another version of a document says differently into the document, as suggestions that its reader takes or
// turns down one by one. What is only suggested in one of the two doesn't count: until it is accepted, the old words hold.

import { PENDING } from '#shared/documents/dom/held-text.ts';
import { SIGNATURE_ATTR } from '#shared/documents/signature-line.ts';
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { lcsPairs, wordDiff } from './word-diff.ts';

export interface Comparison {
  html: string;
  /** How many suggestions there are. */
  changes: number;
}

export function compareDocuments(base: string, other: string, author: string, now = new Date()): Comparison {
  const [one, two] = [parsePage(base), parsePage(other)];
  try {
    return compareParsed(one, two, author, now);
  } finally {
    releaseParsedDocument(one);
    releaseParsedDocument(two);
  }
}

/** Changes the base. What both say alike stays untouched, formats included. */
export function compareParsed(base: Document, other: Document, author: string, now: Date): Comparison {
  const at = now.toISOString();
  const ending = now.getTime().toString(36).slice(-4);
  let changes = 0;
  const newId = () => `c${(++changes).toString(36)}${ending}`;
  const mark = (kind: 'ins' | 'del', text: string) => markEl(base, kind, text, { id: newId(), by: author, at });

  const [ours, theirs] = [blocksOf(base), blocksOf(other)];
  const [ourTexts, theirTexts] = [ours.map(norm), theirs.map(norm)];
  const pairs = lcsPairs(ourTexts, theirTexts, (a, b) => a === b);
  let [i, j] = [0, 0];
  for (const [toI, toJ] of [...pairs, [ours.length, theirs.length] as const]) {
    const [gone, come] = [ours.slice(i, toI), theirs.slice(j, toJ)];
    const both = Math.min(gone.length, come.length);
    for (let k = 0; k < both; k++) writeDiff(base, gone[k]!, comparedText(come[k]!), author, at, newId);
    for (const block of gone.slice(both)) if (norm(block)) writeDiff(base, block, '', author, at, newId);
    let anchor = gone.at(-1) ?? ours[i - 1];
    for (const block of come.slice(both)) {
      if (!norm(block)) continue;
      const added = base.createElement(tagFor(block));
      added.append(mark('ins', wordsOf(block)));
      place(added, block, anchor?.isConnected ? anchor : undefined);
      anchor = added;
    }
    [i, j] = [toI + 1, toJ + 1];
  }
  return { html: `<!doctype html>\n${base.documentElement.outerHTML}`, changes };
}

/** The cells of a new table, and what else belongs into something larger, come as paragraphs. */
function tagFor({ localName }: Element): string {
  return /^(?:t[dh]|d[dt]|figcaption)$/.test(localName) ? 'p' : localName;
}

/** A new row joins the list there, or gets one; anything else stands behind the list or table that its neighbour is in. */
function place(added: HTMLElement, from: Element, anchor: Element | undefined): void {
  const doc = added.ownerDocument;
  const row = added.localName === 'li' ? anchor?.closest('li') : null;
  if (row) {
    row.after(added);
    return;
  }
  let block: Element = added;
  if (added.localName === 'li') {
    block = doc.createElement(from.closest('ul, ol')?.localName ?? 'ul');
    block.append(added);
  }
  let beside = anchor;
  // Words of a cell or row with paragraphs of its own stay in it.
  const isInside = from.localName === 'p' && from.parentElement?.closest(AROUND) && anchor?.localName === 'p';
  for (let at = beside?.closest(AROUND); at && !isInside; at = at.parentElement?.closest(AROUND)) beside = at;
  if (beside) beside.after(block);
  else
    (doc.querySelector('[data-lx-doc-tab]') ?? doc.querySelector('[data-lx-doc]') ?? doc.body).prepend(block);
}

/**
 * Rewrites the words of one block; answers how many changes that took. Pictures, equations and the marks of notes stay at
 * their place among the words. In `now`, each stands as one sign (`comparedText`).
 */
export function writeDiff(
  base: Document,
  block: Element,
  now: string,
  author: string,
  at: string,
  newId: () => string,
): number {
  let changes = 0;
  /** Of a deletion: what takes its place shares it. */
  let id: string | null = null;
  const objects = ownWords(block).flatMap(objectsIn);
  const nodes = wordDiff(comparedText(block), now).flatMap(({ t, k }) => {
    if (k === 'same') id = null;
    let isCounted = k === 'ins' && id !== null;
    return t.split(OBJECT).flatMap((words, part) => {
      const object = part && k !== 'ins' ? objects.shift() : undefined;
      const kept = object ? [object] : [];
      if (!words) return kept;
      if (k === 'same') return [...kept, ...linesOf(base, words)];
      if (!isCounted) {
        id = newId();
        changes++;
        isCounted = true;
      }
      return [...kept, markEl(base, k, words, { id: id!, by: author, at })];
    });
  });
  replaceWords(block, nodes);
  return changes;
}

/** What ends a line among the words, in a text that is compared. */
const BREAK = '\u2028';
/** What stands among words without being one. */
const OBJECTS =
  '[data-lx-equation], [data-lx-fn], math, svg, img, picture, video, audio, iframe, object, [contenteditable="false"]';
/** Its place in a text that is compared. */
const OBJECT = '\ufffc';
const AROUND = 'ul, ol, dl, table, figure';

function objectsIn(node: Node): Element[] {
  if (!(node instanceof Element) || node.matches(PENDING)) return [];
  return node.matches(OBJECTS) ? [node] : [...node.childNodes].flatMap(objectsIn);
}

function comparedText(block: Element): string {
  return readWords(block, () => OBJECT);
}

function readWords(block: Element, ofObject: (object: Element) => string): string {
  const read = (node: Node): string => {
    if (!(node instanceof Element)) return (node.textContent ?? '').replaceAll(OBJECT, '');
    if (node.localName === 'br') return BREAK;
    if (node.matches(PENDING)) return '';
    return node.matches(OBJECTS) ? ofObject(node) : [...node.childNodes].map(read).join('');
  };
  // One at the very end only keeps an empty line open.
  return ownWords(block).map(read).join('').replace(ENDING_BREAK, '');
}

const ENDING_BREAK = new RegExp(`${BREAK}\\s*$`);

function linesOf(doc: Document, text: string): Node[] {
  return text
    .split(BREAK)
    .flatMap((line, at) => [
      ...(at ? [doc.createElement('br')] : []),
      ...(line ? [doc.createTextNode(line)] : []),
    ]);
}

const BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, td, th, blockquote, pre, figcaption, dt, dd';
/** What the program writes itself, and lines that are signed or to be signed. */
const GENERATED = `nav, [data-lx-bibliography], [data-lx-doc-header], [data-lx-doc-footer], [${SIGNATURE_ATTR}]`;

/** Those with words of their own; a row with a list below it has some, a quotation of paragraphs hasn't, nor a line that is only suggested. */
function blocksOf(doc: Document): Element[] {
  return [...doc.querySelectorAll(BLOCKS)].filter((block) => {
    if (block.closest(GENERATED) || (block.querySelector(PENDING) && !norm(block))) return false;
    return ownWords(block).length > 0 || !block.querySelector(BLOCKS);
  });
}

/** The nodes before the first block inside. */
function ownWords(block: Element): ChildNode[] {
  const nodes = [...block.childNodes];
  const end = nodes.findIndex(
    (node) =>
      node instanceof Element && (node.matches(`${BLOCKS}, ul, ol, table`) || node.querySelector(BLOCKS)),
  );
  const own = end < 0 ? nodes : nodes.slice(0, end);
  return end < 0 || own.some((node) => node.textContent?.trim()) ? own : [];
}

function wordsOf(block: Element): string {
  return readWords(block, (object) => object.textContent ?? '');
}

function replaceWords(block: Element, nodes: readonly Node[]): void {
  for (const node of ownWords(block)) node.remove();
  block.prepend(...nodes);
}

function norm(block: Element): string {
  return oneLine(wordsOf(block).normalize('NFC'));
}

function markEl(
  doc: Document,
  kind: 'ins' | 'del',
  text: string,
  about: Record<keyof typeof SUGGESTION_ATTRS, string>,
): HTMLElement {
  const el = doc.createElement(kind);
  for (const [name, attribute] of Object.entries(SUGGESTION_ATTRS)) {
    el.setAttribute(attribute, about[name as keyof typeof SUGGESTION_ATTRS]);
  }
  el.append(...linesOf(doc, text));
  return el;
}
