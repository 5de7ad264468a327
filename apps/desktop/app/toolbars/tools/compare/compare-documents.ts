// Writes what another version of a document says differently into the document, as suggestions that its reader takes or
// turns down one by one. What is only suggested in one of the two doesn't count: until it is accepted, the old words hold.
// References and citations follow the document by themselves: other words in their place are no change.

import { FIELD_ATTR, FIELD_REF_ATTR } from '#shared/documents/document-markup.ts';
import { PENDING } from '#shared/documents/dom/held-text.ts';
import { SIGNATURE_ATTR } from '#shared/documents/signature-line.ts';
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { compareRows, newTable, sameTables, tableText, type WriteCell } from './compared-tables.ts';
import { partnersAmong, wordsIn } from './partners.ts';
import { lcsPairs, wordDiff } from './word-diff.ts';

export interface Comparison {
  html: string;
  /** How many suggestions there are. */
  changes: number;
}

/** An equation in a line, as markup. */
export type DrawEquation = (tex: string) => string;

/** New equations come only with a way to draw them, which is large. */
export function compareDocuments(
  base: string,
  other: string,
  author: string,
  now = new Date(),
  draw: DrawEquation | null = null,
): Comparison {
  const [one, two] = [parsePage(base), parsePage(other)];
  try {
    return compareParsed(one, two, author, now, draw);
  } finally {
    releaseParsedDocument(one);
    releaseParsedDocument(two);
  }
}

/** Changes the base. What both say alike stays untouched, formats included. */
export function compareParsed(
  base: Document,
  other: Document,
  author: string,
  now: Date,
  draw: DrawEquation | null = null,
): Comparison {
  const at = now.toISOString();
  const ending = now.getTime().toString(36).slice(-4);
  let changes = 0;
  const newId = () => `c${(++changes).toString(36)}${ending}`;
  const newWords = (block: Element): NewWords => ({
    text: newText(block),
    equations: objectsIn(block).map((object) => (draw ? drawnAnew(object, draw) : null)),
  });

  const linesIn = Map.groupBy([...blocksOf(base), ...blocksOf(other)], cellAround);
  const linesOf = (row: HTMLTableRowElement) => [...row.cells].flatMap((cell) => linesIn.get(cell) ?? []);
  const write = (block: Element, words: NewWords) => writeDiff(base, block, words, author, at, newId);
  const writeCell: WriteCell = (cell, from) => {
    const words = (linesIn.get(from) ?? []).map(newWords);
    const text = words.map((line) => line.text).join(BREAK);
    write(cell, { text, equations: words.flatMap((line) => line.equations) });
  };
  const strike = (blocks: readonly Element[]) => {
    for (const block of blocks) if (isOfWords(block) && norm(block)) write(block, NO_WORDS);
  };

  const newBlock = (block: Element): HTMLElement | null => {
    const content = contentOf(base, newWords(block));
    if (!content.some((node) => node.textContent?.trim())) return null;
    const added = base.createElement(tagFor(block));
    added.append(markEl(base, 'ins', content, { id: newId(), by: author, at }));
    return added;
  };
  /** `above`: what new ones stand behind where nothing else is above them. */
  const compareItems = (ours: readonly Element[], theirs: readonly Element[], above?: Element): void => {
    let [i, j] = [0, 0];
    for (const [toI, toJ] of [...keptItems(ours, theirs), [ours.length, theirs.length] as const]) {
      const [gone, come] = [ours.slice(i, toI), theirs.slice(j, toJ)];
      const partners = partnersAmong(gone.filter(isOfWords), come.filter(isOfWords), (block) =>
        wordsIn(norm(block)),
      );
      let anchor = ours[i - 1] ?? above;
      for (const block of come) {
        const known = partners.get(block);
        if (known) write(known, newWords(block));
        const added = known ?? (isTable(block) ? newTable(base, block, writeCell) : newBlock(block));
        if (!added) continue;
        if (!known) place(added as HTMLElement, block, anchor?.isConnected ? anchor : undefined);
        anchor = added;
      }
      const kept = new Set(partners.values());
      for (const block of gone.filter((one) => !kept.has(one)))
        strike(isTable(block) ? [...block.rows].flatMap(linesOf) : [block]);
      const [own, from] = [ours[toI], theirs[toJ]];
      if (own && from && isTable(own) && isTable(from)) compareTables(own, from);
      [i, j] = [toI + 1, toJ + 1];
    }
  };
  const compareCells = (cell: HTMLTableCellElement, from: HTMLTableCellElement): void => {
    const [ours, theirs] = [cell, from].map((one) => linesIn.get(one) ?? []) as [Element[], Element[]];
    if (ours.length > 1 || (ours[0] ?? cell) !== cell) compareItems(ours, theirs);
    else if (theirs.length !== 1 || !isSameKey(keyOf(cell), keyOf(theirs[0]!))) writeCell(cell, from);
  };
  const compareTables = (table: HTMLTableElement, from: HTMLTableElement): void =>
    compareRows(table, from, {
      same(own, row) {
        if (own.cells.length !== row.cells.length) compareItems(linesOf(own), linesOf(row), table);
        else for (const [n, cell] of [...own.cells].entries()) compareCells(cell, row.cells[n]!);
      },
      gone: (own) => strike(linesOf(own)),
      left: (row) => compareItems([], linesOf(row), table),
      write: writeCell,
    });
  compareItems(itemsOf(base), itemsOf(other));
  return { html: `<!doctype html>\n${base.documentElement.outerHTML}`, changes };
}

/** The blocks of a document, with each table as one of them. */
function itemsOf(doc: Document): Element[] {
  return [...new Set(blocksOf(doc).map((block) => cellAround(block)?.closest('table') ?? block))];
}

/** The places of what both say, and of tables of which only some rows are others. */
function keptItems(ours: readonly Element[], theirs: readonly Element[]): [number, number][] {
  let [i, j] = [0, 0];
  const pairs = lcsPairs(ours.map(keyIn), theirs.map(keyIn), isSameKey);
  return [...pairs, [ours.length, theirs.length] as const].flatMap(([toI, toJ]) => {
    const tables = sameTables(ours.slice(i, toI).filter(isTable), theirs.slice(j, toJ).filter(isTable));
    const between = Array.from(tables, ([from, own]): [number, number] => [
      ours.indexOf(own, i),
      theirs.indexOf(from, j),
    ]);
    [i, j] = [toI + 1, toJ + 1];
    return toI < ours.length ? [...between, [toI, toJ] as [number, number]] : between;
  });
}

function keyIn(item: Element): Key {
  return isTable(item) ? { text: OBJECT + tableText(item), pattern: null } : keyOf(item);
}

function isTable(item: Element): item is HTMLTableElement {
  return item.localName === 'table';
}

/** Of tables in a table, the outermost cell. */
function cellAround(block: Element): Element | null {
  let found: Element | null = null;
  for (let cell = block.closest('td, th'); cell; cell = cell.parentElement!.closest('td, th')) found = cell;
  return found;
}

function isOfWords(block: Element): boolean {
  return !block.matches(`${EQUATION}, table`);
}

/** What belongs into something larger comes as a paragraph. */
function tagFor({ localName }: Element): string {
  return /^(?:t[dh]|d[dt]|figcaption|div|span)$/.test(localName) ? 'p' : localName;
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

/** What another version says in a block. */
interface NewWords {
  /** Whatever is no word stands in it as one sign. */
  text: string;
  /** For each of these signs: the equation that it stands for, drawn for this document, or null. */
  equations: readonly (Element | null)[];
}

const NO_WORDS: NewWords = { text: '', equations: [] };

/** What goes at a place of the compared text, and what comes instead. */
interface Exchange {
  place: number;
  gone: string;
  come: Node[];
}

/**
 * Marks in one block what another text says differently; answers how many changes that took. What both say alike keeps its
 * formats and links, and pictures, equations and the marks of notes stay at their place among the words.
 */
export function writeDiff(
  base: Document,
  block: Element,
  now: NewWords,
  author: string,
  at: string,
  newId: () => string,
): number {
  dropPending(block);
  const was = oldText(block);
  const exchanges = exchangesIn(base, was, now);
  const pieces = piecesOf(block);
  const cited = citationsAmong(pieces);
  const changes = exchanges.filter((exchange) => !cited.some((citation) => isWithin(exchange, citation)));
  // Nothing but the break that keeps an empty line open.
  if (!was && changes.length) for (const { node } of pieces) if (node.nodeName === 'BR') node.remove();
  const ids = changes.map(newId);
  // From the end, so that the places before stay what they are.
  for (const [index, { place, gone, come }] of [...changes.entries()].reverse()) {
    const mark = (kind: 'ins' | 'del', content: readonly Node[] = []) =>
      markEl(base, kind, content, { id: ids[index]!, by: author, at });
    if (come.length) putAt(block, pieces, place + gone.length, mark('ins', come));
    if (gone) strike(pieces, place, place + gone.length, () => mark('del'));
  }
  return changes.length;
}

function exchangesIn(base: Document, was: string, now: NewWords): Exchange[] {
  const exchanges: Exchange[] = [];
  let place = 0;
  let signs = 0;
  let isOpen = false;
  for (const { t, k } of wordDiff(was, now.text, isSameWord)) {
    const from = signs;
    if (k !== 'del') signs += t.split(OBJECT).length - 1;
    if (k === 'ins') {
      const come = contentOf(base, { text: t, equations: now.equations.slice(from) });
      if (isOpen) exchanges.at(-1)!.come = come;
      else if (come.length) exchanges.push({ place, gone: '', come });
      continue;
    }
    isOpen = k === 'del' && t.replaceAll(OBJECT, '') !== '';
    if (isOpen) exchanges.push({ place, gone: t, come: [] });
    place += t.length;
  }
  return exchanges;
}

interface Stretch {
  from: number;
  to: number;
}

function citationsAmong(pieces: readonly Piece[]): Stretch[] {
  const byMark = Map.groupBy(pieces, ({ node }) => node.parentElement?.closest(CITATION));
  byMark.delete(null);
  byMark.delete(undefined);
  return [...byMark.values()].map((words) => ({
    from: words[0]!.at,
    to: words.at(-1)!.at + words.at(-1)!.size,
  }));
}

/** Says something else in a citation. One that goes without anything in its place was taken away. */
function isWithin({ place, gone, come }: Exchange, { from, to }: Stretch): boolean {
  const end = place + gone.length;
  if (!gone) return place > from && place < to;
  return place >= from && end <= to && (come.length > 0 || place > from || end < to);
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
    if (node.localName === 'br' || node.matches(`${REFERENCE}, ${OBJECTS}`)) add(node, 1);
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
    } else if (node.nodeName !== 'BR' && !(node as Element).matches(REFERENCE)) continue;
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
const EQUATION = '[data-lx-equation]';
const CITATION = '[data-lx-cite]';
/** Tells the number or the page of something in the document. */
const REFERENCE = `[${FIELD_ATTR}][${FIELD_REF_ATTR}]`;
/** Its place in the old text. In the new one it is the number that it shows, as in a file that another program has written. */
const REFERENCE_SIGN = '\ufffb';
const AROUND = 'ul, ol, dl, table, figure';

function oldText(block: Element): string {
  return readWords(block, (object) => (object.matches(REFERENCE) ? REFERENCE_SIGN : OBJECT));
}

function newText(block: Element): string {
  return readWords(block, (object) => (object.matches(REFERENCE) ? object.textContent : OBJECT));
}

function isSameWord(one: string, other: string): boolean {
  return one === other || (one === REFERENCE_SIGN && /^\p{N}+$/u.test(other));
}

/** What stands in a block's text as one sign, in its order. */
function objectsIn(block: Element): Element[] {
  const objects: Element[] = [];
  readWords(block, (object) => {
    if (!object.matches(REFERENCE)) objects.push(object);
    return '';
  });
  return objects;
}

function drawnAnew(object: Element, draw: DrawEquation): Element | null {
  const tex = object.matches(EQUATION) && object.getAttribute('data-lx-tex');
  if (!tex) return null;
  return inertTemplate(draw(tex)).content.firstElementChild;
}

function readWords(block: Element, ofObject: (object: Element) => string): string {
  const read = (node: Node): string => {
    if (node instanceof Text) return node.data.replaceAll(SIGNS, ' ');
    if (!(node instanceof Element)) return '';
    if (node.localName === 'br') return BREAK;
    if (node.matches(PENDING)) return '';
    return node.matches(`${REFERENCE}, ${OBJECTS}`) ? ofObject(node) : [...node.childNodes].map(read).join('');
  };
  if (block.matches(EQUATION)) return ofObject(block);
  // One at the very end only keeps an empty line open.
  return ownWords(block).map(read).join('').replace(ENDING_BREAK, '');
}

const SIGNS = new RegExp(`[${OBJECT}${REFERENCE_SIGN}]`, 'g');
const ENDING_BREAK = new RegExp(`${BREAK}\\s*$`);

/** New words, with their breaks and equations. */
function contentOf(doc: Document, { text, equations }: NewWords): Node[] {
  let signs = 0;
  return text.split(PARTS).flatMap((part): Node[] => {
    if (part === BREAK) return [doc.createElement('br')];
    if (part !== OBJECT) return part ? [doc.createTextNode(part)] : [];
    const equation = equations[signs++];
    return equation ? [equation] : [];
  });
}

const PARTS = new RegExp(`([${BREAK}${OBJECT}])`);

const BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, td, th, blockquote, pre, figcaption, dt, dd';
const EQUATION_LINE = '[data-lx-equation="block"]';
/** What the program writes itself, and lines that are signed or to be signed. */
const GENERATED = `nav, [data-lx-bibliography], [data-lx-doc-header], [data-lx-doc-footer], [${SIGNATURE_ATTR}]`;

/** Those with words of their own; a row with a list below it has some, a quotation of paragraphs hasn't, nor a line that is only suggested. */
function blocksOf(doc: Document): Element[] {
  return [...doc.querySelectorAll(`${BLOCKS}, ${EQUATION_LINE}`)].filter((block) => {
    if (block.matches(EQUATION_LINE)) return !block.closest(`${GENERATED}, ${BLOCKS}`);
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

/** The words of a block, on one line. */
function norm(block: Element): string {
  return oneLine(newText(block).replaceAll(OBJECT, '').normalize('NFC'));
}

/** By what a block is found again in the other document. */
interface Key {
  text: string;
  /** The same with any numbers where it refers to something; null where it doesn't. */
  pattern: RegExp | null;
}

/** Any equation is the same as any other, also one with a line of its own: programs write them in different ways. */
function keyOf(block: Element): Key {
  const read = (ofReference: (field: Element) => string) => {
    const text = readWords(block, (object) =>
      object.matches(REFERENCE) ? ofReference(object) : object.matches(EQUATION) ? OBJECT : '',
    );
    return oneLine(text.normalize('NFC'));
  };
  const parts = read(() => REFERENCE_SIGN).split(REFERENCE_SIGN);
  const pattern = parts.length > 1 ? new RegExp(`^${parts.map(RegExp.escape).join('\\p{N}*')}$`, 'u') : null;
  return { text: read((field) => field.textContent), pattern };
}

function isSameKey(one: Key, other: Key): boolean {
  return one.text === other.text || one.pattern?.test(other.text) === true;
}

function markEl(
  doc: Document,
  kind: 'ins' | 'del',
  content: readonly Node[],
  about: Record<keyof typeof SUGGESTION_ATTRS, string>,
): HTMLElement {
  const el = doc.createElement(kind);
  for (const [name, attribute] of Object.entries(SUGGESTION_ATTRS)) {
    el.setAttribute(attribute, about[name as keyof typeof SUGGESTION_ATTRS]);
  }
  el.append(...content);
  return el;
}
