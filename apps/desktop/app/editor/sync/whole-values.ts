// A cell's value goes into the shared text as one thing, under a number by which everybody knows it for one. Where several people have
// put another value in place of the same one, all of these stand there side by side, and everybody keeps the same.
import * as Y from 'yjs';
import { type CellValue, valuesBeside, withoutFormula } from '#shared/page/cell-values.ts';
import { isInTag } from '#shared/page/mend-blocks.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { itemsBefore } from './done-alike.ts';

/**
 * Of what is put in at one place, that of the greater number comes last. So what was typed stands in front of what was only worked out
 * of a formula that is gone.
 */
const TYPED = 2 ** 34;
const WORKED_OUT = 2 ** 35;

/** All numbers under which a window writes. */
export function authorsOf(clientId: number): number[] {
  return [clientId, TYPED + clientId, WORKED_OUT + clientId];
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

/** Whether what stands at a place was put there as a value, and as which kind. Null for all other text. */
export function valueAt(text: Y.Text, at: number): Pick<CellValue, 'isResult'> | null {
  const author = Y.createRelativePositionFromTypeIndex(text, at).item?.client ?? 0;
  return isValue(author) ? { isResult: author >= WORKED_OUT } : null;
}

export function isValue(author: number): boolean {
  return author >= TYPED;
}

/** The values that a change has brought. */
export function valuesIn({ beforeState, afterState, doc }: Y.Transaction): Y.Item[] {
  return Array.from(afterState).flatMap(([author, clock]) => {
    const known = beforeState.get(author) ?? 0;
    if (!isValue(author) || clock === known) return [];
    const items = doc.store.clients.get(author)!;
    const last = items.findLastIndex(({ id }) => id.clock < known);
    return items.slice(last + 1).filter((item) => item instanceof Y.Item);
  });
}

/** Of several values in one cell, the first stays. */
export function settleValues(text: Y.Text, values: readonly Y.Item[]): void {
  const lost = new Set(values.flatMap((value) => (value.deleted ? [] : rivalsOfFirst(value))));
  if (lost.size === 0) return;
  text.doc!.transact((transaction) => {
    for (const value of lost) value.delete(transaction);
    if (text._searchMarker) text._searchMarker.length = 0;
  });
}

/**
 * Whoever types a number over a formula takes that away, and whoever sorts the sheet or works it out at that moment brings it back, or the
 * number behind its result. Answers what takes these away again, from the end of the text to its start.
 */
export function formulasTypedOver(text: Y.Text): TextSplice[] {
  const now = text.toString();
  const splices: TextSplice[] = [];
  /** Of the tag that the next value stands behind. */
  let result: TextSplice | null = null;
  let at = 0;
  for (let item = text._start; item; item = item.right) {
    if (item.deleted) continue;
    const { client } = item.id;
    const said = now.slice(at, at + item.length);
    if (said.includes('<')) result = null;
    if (client >= WORKED_OUT && said.includes(NUMBER))
      result = { index: at, deleteCount: item.length, insert: '' };
    else if (isValue(client) && client < WORKED_OUT && !said.includes(NUMBER)) {
      const formula = withoutFormula(now, at);
      // A new formula comes with its first result.
      const isInResult =
        result && formula && formula.index >= result.index && formula.index < result.index + result.deleteCount;
      if (formula && !isInResult) splices.push(formula);
      if (result) splices.push(result);
      result = null;
    }
    at += item.length;
  }
  return splices.sort((one, other) => other.index - one.index);
}

/**
 * In the text `before`, the person has put formulas where numbers were typed. Letters with which a result begins may have stayed: answers
 * what makes them part of it, or others would take the formula for one that was typed over.
 */
export function resultsTyped(text: Y.Text, before: string): CellValue[] {
  const now = text.toString();
  const typed = new Map<CellValue, string>();
  let at = 0;
  for (let item = text._start; item; item = item.right) {
    if (item.deleted) continue;
    const { client } = item.id;
    if (isValue(client) && client < WORKED_OUT && withoutFormula(now, at)) {
      const insert = now.slice(at, now.indexOf('<', at));
      const value = { index: at, deleteCount: insert.length, insert, isResult: true };
      typed.set(value, now.slice(at, at + item.length));
    }
    at += item.length;
  }
  if (typed.size === 0) return [];
  // What somebody else has typed there at the same moment stays theirs.
  const known = valuesBeside(before, now, [...typed.keys()]);
  return Array.from(known)
    .filter(([value, { index }]) => before.startsWith(typed.get(value)!, index))
    .map(([value]) => value);
}

function rivalsOfFirst(value: Y.Item): Y.Item[] {
  const values = [value];
  for (let item = value.left; item && isInCell(item); item = item.left) values.unshift(item);
  for (let item = value.right; item && isInCell(item); item = item.right) values.push(item);
  const [first, ...others] = values.filter(({ id, deleted }) => !deleted && isValue(id.client));
  return others.filter(({ id }) => id.client !== first!.id.client);
}

/** Between two cells there are tags, also where these have gone. */
function isInCell({ id, deleted, content }: Y.Item): boolean {
  return isValue(id.client) || (!deleted && content instanceof Y.ContentString && !/[<>]/.test(content.str));
}
