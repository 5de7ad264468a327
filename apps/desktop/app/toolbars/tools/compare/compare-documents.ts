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
 * Marks in one block what another text says differently; answers how many changes that took. What both say alike keeps its
 * formats and links, and pictures, equations and the marks of notes stay at their place among the words. In `now`, each
 * stands as one sign (`comparedText`).
 */
export function writeDiff(
  base: Document,
  block: Element,
  now: string,
  author: string,
  at: string,
  newId: () => string,
): number {
  dropPending(block);
  let changes = 0;
  /** Of a deletion: what takes its place shares it. */
  let id: string | null = null;
  let place = 0;
  const edits: { kind: 'ins' | 'del'; place: number; text: string; id: string }[] = [];
  const was = comparedText(block);
  for (const { t, k } of wordDiff(was, now)) {
    if (k === 'same') id = null;
    else if (t.replaceAll(OBJECT, '')) {
      if (k === 'del' || id === null) {
        id = newId();
        changes++;
      }
      edits.push({ kind: k, place, text: t, id });
    }
    if (k !== 'ins') place += t.length;
  }
  const pieces = piecesOf(block);
  // Nothing but the break that keeps an empty line open.
  if (!was && edits.length) for (const { node } of pieces) if (node.nodeName === 'BR') node.remove();
  // From the end, so that the places before stay what they are.
  for (const edit of edits.toReversed()) {
    const mark = (text: string) => markEl(base, edit.kind, text, { id: edit.id, by: author, at });
    if (edit.kind === 'ins') putAt(block, pieces, edit.place, mark(edit.text.replaceAll(OBJECT, '')));
    else strike(pieces, edit.place, edit.place + edit.text.length, () => mark(''));
  }
  return changes;
}

/** A text, or what stands among the words as one sign, with its place in the compared text. */
interface Piece {
  node: ChildNode;
  at: number;
  size: number;
}

function piecesOf(block: Element): Piece[] {
  const pieces: Piece[] = [];
  let at = 0;
  const add = (node: ChildNode, size: number) => {
    pieces.push({ node, at, size });
    at += size;
  };
  const visit = (node: ChildNode): void => {
    if (node instanceof Text) add(node, node.length);
    if (!(node instanceof Element)) return;
    if (node.localName === 'br' || node.matches(OBJECTS)) add(node, 1);
    else for (const child of [...node.childNodes]) visit(child);
  };
  for (const node of ownWords(block)) visit(node);
  return pieces;
}

/** Behind the letter before the place, whose look the mark takes on. */
function putAt(block: Element, pieces: readonly Piece[], place: number, mark: Element): void {
  const before = pieces.findLast(({ at, size }) => size > 0 && at < place);
  const first = pieces.find(({ node }) => node.isConnected);
  if (!before) {
    if (first) first.node.before(mark);
    else block.prepend(mark);
    return;
  }
  const { node, at } = before;
  if (node instanceof Text && place - at < node.length) node.splitText(place - at);
  node.after(mark);
}

function strike(pieces: readonly Piece[], from: number, to: number, newMark: () => Element): void {
  for (const { node, at, size } of pieces.toReversed()) {
    if (!size || at >= to || at + size <= from) continue;
    let words = node;
    if (node instanceof Text) {
      if (to - at < node.length) node.splitText(to - at);
      if (from > at) words = node.splitText(from - at);
    } else if (node.nodeName !== 'BR') continue;
    const mark = newMark();
    words.replaceWith(mark);
    mark.append(words);
  }
}

/** In a text that is marked anew, what was only suggested before would run together with that. */
function dropPending(block: Element): void {
  for (const node of ownWords(block)) {
    if (!(node instanceof Element)) continue;
    for (const mark of [node, ...node.querySelectorAll('*')]) {
      if (!mark.hasAttribute(SUGGESTION_ATTRS.id)) continue;
      if (mark.matches(PENDING)) mark.remove();
      else mark.replaceWith(...mark.childNodes);
    }
  }
}

/** What ends a line among the words, in a text that is compared. */
const BREAK = '\u2028';
/** What stands among words without being one. */
const OBJECTS =
  '[data-lx-equation], [data-lx-fn], math, svg, img, picture, video, audio, iframe, object, [contenteditable="false"]';
/** Its place in a text that is compared. */
const OBJECT = '\ufffc';
const AROUND = 'ul, ol, dl, table, figure';

function comparedText(block: Element): string {
  return readWords(block, () => OBJECT);
}

function readWords(block: Element, ofObject: (object: Element) => string): string {
  const read = (node: Node): string => {
    if (node instanceof Text) return node.data.replaceAll(OBJECT, ' ');
    if (!(node instanceof Element)) return '';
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
