// A cell's value goes into the shared text as one thing, under a number by which everybody knows it for one. Where several people have
// put another value in place of the same one, all of these stand there side by side, and everybody keeps the same.
import * as Y from 'yjs';
import { type CellValue, valuesBeside, withoutFormula } from '#shared/page/cell-values.ts';
import { isInTag } from '#shared/page/mend-blocks.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { itemsBefore } from '../done-alike.ts';
import type { PageMemory } from '../page-memory.ts';
import { textNow } from '../shared-text.ts';

/**
 * Of what several put in at one place, that of the smaller number stands in front. From the first to the last:
 *
 *   below 2 ** 32  what people type.
 *   2 ** 32        `BEGUN`: a word that is begun behind one that somebody else is typing. It would part that one.
 *   2 ** 33        `BEHIND_ALL` in `done-alike`: what all windows put back alike. People may still be writing and beginning words in front of it.
 *   3 * 2 ** 32    `FILE_AUTHORS` in `sync-events`: what comes from the page’s file, whole. All that people are writing stays in one piece.
 *   2 ** 34        `TYPED`: a cell’s value. Nothing else stands beside it, and by so large a number everybody knows it for one thing.
 *   2 ** 35        `WORKED_OUT`: a formula’s result. The first value in a cell stays, and what was typed is worth more.
 */
export const BEGUN = 2 ** 32;
const TYPED = 2 ** 34;
export const WORKED_OUT = 2 ** 35;

/** All numbers under which a window writes. */
export function authorsOf(clientId: number): number[] {
  return [BEGUN + clientId, clientId, TYPED + clientId, WORKED_OUT + clientId];
}

export function putValues(text: Y.Text, given: readonly CellValue[]): void {
  if (given.length === 0) return;
  const values = given.toSorted((one, other) => other.index - one.index);
  const { clientID, store } = text.doc!;
  text.doc!.transact((transaction) => {
    const lefts = itemsBefore(
      transaction,
      text,
      values.map(({ index }) => index),
    );
    for (const [at, { deleteCount, insert, isResult }] of values.entries()) {
      const author = (isResult ? WORKED_OUT : TYPED) + clientID;
      const [left, id] = [lefts[at]!, Y.createID(author, Y.getState(store, author))];
      const { right } = left;
      const content = new Y.ContentString(insert);
      const value = new Y.Item(id, left, left.lastId, right, right?.id ?? null, text, null, content);
      value.integrate(transaction, 0);
      deleteBehind(transaction, value, deleteCount);
    }
    // It finds places by marks that it keeps.
    if (text._searchMarker) text._searchMarker.length = 0;
  });
}

/** By their places, looking for thousands of them would take seconds. */
function deleteBehind(transaction: Y.Transaction, value: Y.Item, length: number): void {
  let rest = length;
  for (let item = value.right; item && rest > 0; item = item.right) {
    if (item.deleted) continue;
    const { client, clock } = item.id;
    if (item.length > rest) Y.getItemCleanStart(transaction, Y.createID(client, clock + rest));
    rest -= item.length;
    item.delete(transaction);
  }
}

/**
 * A cell with a format has the number that it shows in its tag, and that goes with the value. Null for whatever else is put in there;
 * `splices` are all that change the text `before`.
 */
export function kindOfNumber(
  before: string,
  splices: readonly TextSplice[],
  place: number,
): Pick<CellValue, 'isResult'> | null {
  const { index, insert } = splices[place]!;
  if (!insert.includes(NUMBER) || /[<>]/.test(insert) || !isInTag(before, index)) return null;
  const [start, end] = [before.lastIndexOf('<', index - 1), before.indexOf('>', index)];
  const isInside = (one: TextSplice | undefined) => one !== undefined && start < one.index && one.index <= end;
  // They lie beside each other: a column may have thousands.
  let [first, last] = [place, place + 1];
  while (isInside(splices[first - 1])) first--;
  while (isInside(splices[last])) last++;
  const inTag = splices.slice(first, last);
  const hasFormula = (text: string) => text.includes(` ${GRID_ATTRS.formula}=`);
  const comes = inTag.some((one) => hasFormula(one.insert));
  const goes = inTag.some((one) => hasFormula(before.slice(one.index, one.index + one.deleteCount)));
  return { isResult: comes || (!goes && hasFormula(before.slice(start, end))) };
}

const NUMBER = ` ${GRID_ATTRS.value}=`;

/** What came into the tag with a number, which another one has replaced since: it is no value. */
function isLeftOfNumber(text: string): boolean {
  return /^ [a-z][\w-]*="/.test(text) && !text.includes(NUMBER);
}

/** Whether what stands at a place was put there as a value, and as which kind. Null for all other text. */
export function valueAt(text: Y.Text, at: number): Pick<CellValue, 'isResult'> | null {
  const author = Y.createRelativePositionFromTypeIndex(text, at).item?.client ?? 0;
  return isValue(author) ? { isResult: author >= WORKED_OUT } : null;
}

export function isValue(author: number): boolean {
  return author >= TYPED;
}

/** A letter of each cell to which a change has given a value or a formula. To be asked while the change is made, or told. */
export function lettersInCells({ beforeState, doc: { store } }: Y.Transaction): Y.ID[] {
  return Array.from(store.clients).flatMap(([author, items]) => {
    const known = beforeState.get(author) ?? 0;
    return items
      .slice(items.findLastIndex(({ id }) => id.clock < known) + 1)
      .filter((item) => item instanceof Y.Item && (isValue(author) || hasFormula(item)))
      .map(({ id, length }) => Y.createID(author, id.clock + length - 1));
  });
}

/** Of several values that have come into one cell, one stays. */
export function settleCells(memory: PageMemory, shared: Y.Text): void {
  const letters = memory.inCells;
  if (letters.length === 0) return;
  settleValues(shared, letters);
  dropFormulasTypedOver(shared, letters);
  memory.inCells = [];
}

/** Of several values in one cell, the first stays. */
function settleValues(text: Y.Text, letters: readonly Y.ID[]): void {
  const values = itemsOf(
    text,
    letters.filter(({ client }) => isValue(client)),
  );
  const lost = new Set(values.flatMap((value) => (value.deleted ? [] : rivalsOfFirst(value))));
  if (lost.size === 0) return;
  text.doc!.transact((transaction) => {
    for (const value of lost) value.delete(transaction);
    if (text._searchMarker) text._searchMarker.length = 0;
  });
}

/**
 * Whoever types a number over a formula takes that away, and whoever sorts the sheet or works it out at that moment brings it back, or the
 * number behind its result. Takes these away again.
 */
function dropFormulasTypedOver(text: Y.Text, letters: readonly Y.ID[]): void {
  text.doc!.transact((transaction) => {
    for (const item of itemsOf(text, letters)) {
      const cell = cellAround(item);
      for (const { index, deleteCount } of typedOver(cell)) {
        const before = cell.findLast(({ at }) => at < index)!;
        const letter = Y.createID(before.author, before.clock + index - 1 - before.at);
        const left = Y.getItemCleanEnd(transaction, transaction.doc.store, letter) as Y.Item;
        deleteBehind(transaction, left, deleteCount);
        if (text._searchMarker) text._searchMarker.length = 0;
      }
    }
  });
}

/** From the end of the cell to its start. */
function typedOver(cell: readonly Run[]): TextSplice[] {
  let result: TextSplice | null = null;
  for (const { author, at, text } of cell) {
    if (author >= WORKED_OUT && text.includes(NUMBER)) {
      // The end of a formula in front of it goes with that.
      const end = text.startsWith('"') ? 1 : 0;
      result = { index: at + end, deleteCount: text.length - end, insert: '' };
    }
    if (!isTyped(author) || text.includes(NUMBER) || isLeftOfNumber(text)) continue;
    const formula = withoutFormula(markupOf(cell), at);
    // A new formula comes with its first result.
    const isInResult =
      result && formula && formula.index >= result.index && formula.index < result.index + result.deleteCount;
    return [result, isInResult ? null : formula]
      .filter((one) => one !== null)
      .sort((one, other) => other.index - one.index);
  }
  return [];
}

/**
 * In the text `before`, the person has put formulas where numbers were typed. Letters with which a result begins may have stayed: answers
 * what makes them part of it, or others would take the formula for one that was typed over.
 */
export function resultsTyped(text: Y.Text, before: string, letters: readonly Y.ID[]): CellValue[] {
  /** By the first letters, with what the cell says. */
  const results = new Map<Y.Item, string>();
  for (const item of itemsOf(text, letters).filter(hasFormula)) {
    const cell = cellAround(item);
    const markup = markupOf(cell);
    const typed = cell.find(({ author, at }) => isTyped(author) && withoutFormula(markup, at));
    if (typed) results.set(typed.item, markup.slice(typed.at, markup.indexOf('<', typed.at)));
  }
  if (results.size === 0) return [];
  const typed = new Map<CellValue, string>();
  let index = 0;
  for (let item = text._start; item; item = item.right) {
    const insert = results.get(item);
    if (insert !== undefined)
      typed.set({ index, deleteCount: insert.length, insert, isResult: true }, textOf(item));
    index += textOf(item).length;
  }
  // What somebody else has typed there at the same moment stays theirs.
  const known = valuesBeside(before, textNow(text), [...typed.keys()]);
  return Array.from(known)
    .filter(([value, { index }]) => before.startsWith(typed.get(value)!, index))
    .map(([value]) => value);
}

/**
 * The person has typed over a formula just what its result was, or has pasted that as a value. The number behind it has stayed in the tag:
 * answers what makes it a typed one, or others would take it for what is left of the result.
 */
export function numbersTyped(text: Y.Text, letters: readonly Y.ID[]): CellValue[] {
  const numbers = new Set<Y.Item>();
  for (const item of itemsOf(text, letters)) {
    if (!isTyped(item.id.client) || item.deleted || textOf(item).includes(NUMBER)) continue;
    const cell = cellAround(item);
    const number = cell.find((run) => run.author >= WORKED_OUT && run.text.includes(NUMBER));
    if (number && !markupOf(cell).includes(` ${GRID_ATTRS.formula}=`)) numbers.add(number.item);
  }
  const typed: CellValue[] = [];
  let index = 0;
  for (let item = numbers.size > 0 ? text._start : null; item; item = item.right) {
    const insert = textOf(item);
    if (numbers.has(item)) typed.push({ index, deleteCount: insert.length, insert, isResult: false });
    index += insert.length;
  }
  return typed;
}

/** A part of a cell that one author has written in one go. */
interface Run {
  item: Y.Item;
  author: number;
  /** The number of its first letter. */
  clock: number;
  /** Its place in the cell. */
  at: number;
  text: string;
}

/** The cell in which the item ends, or the last one before that place: those that it holds whole have nothing of anybody else's. */
function cellAround(last: Y.Item): Run[] {
  let item: Y.Item | null = last;
  let from = lastCellIn(textOf(last));
  while (from < 0 && item?.left) {
    item = item.left;
    from = lastCellIn(textOf(item));
  }
  const runs: Run[] = [];
  for (let at = 0; from >= 0 && item; item = item.right) {
    const whole = textOf(item);
    const end = whole.indexOf('</t', from);
    const text = whole.slice(from, end < 0 ? whole.length : end + '</td>'.length);
    const { client: author, clock } = item.id;
    if (text) runs.push({ item, author, clock: clock + from, at, text });
    if (end >= 0) break;
    at += text.length;
    from = 0;
  }
  return runs;
}

function lastCellIn(text: string): number {
  let at = text.lastIndexOf('<t');
  while (at >= 0 && !/^<t[dh]\b/i.test(text.slice(at, at + 4))) at = at ? text.lastIndexOf('<t', at - 1) : -1;
  return at;
}

function markupOf(cell: readonly Run[]): string {
  return cell.map(({ text }) => text).join('');
}

function itemsOf(text: Y.Text, letters: readonly Y.ID[]): Y.Item[] {
  return letters.map((letter) => Y.getItem(text.doc!.store, letter)).filter((item) => item instanceof Y.Item);
}

function textOf({ deleted, content }: Y.Item): string {
  return !deleted && content instanceof Y.ContentString ? content.str : '';
}

function hasFormula(item: Y.Item): boolean {
  return textOf(item).includes(GRID_ATTRS.formula);
}

function isTyped(author: number): boolean {
  return isValue(author) && author < WORKED_OUT;
}

function rivalsOfFirst(value: Y.Item): Y.Item[] {
  const values = [value];
  for (let item = value.left; item && isInCell(item); item = item.left) values.unshift(item);
  for (let item = value.right; item && isInCell(item); item = item.right) values.push(item);
  // A formula that was put into a tag has parted what came there with the number, of which a quotation mark alone may be left.
  const isFormula = (item: Y.Item) => textOf(item).startsWith('=');
  const isRival = (item: Y.Item) => isFormula(item) === isFormula(value) && textOf(item) !== '"';
  const [first, ...others] = values.filter(
    (item) => !item.deleted && isValue(item.id.client) && !isLeftOfNumber(textOf(item)) && isRival(item),
  );
  return others.filter(({ id }) => id.client !== first!.id.client);
}

/** Between two cells there are tags, also where these have gone. */
function isInCell({ id, content }: Y.Item): boolean {
  return isValue(id.client) || (content instanceof Y.ContentString && !/[<>]/.test(content.str));
}
