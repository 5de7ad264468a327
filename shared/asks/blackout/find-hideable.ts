// Every place in a document where a number stands that its copy must not show: where a label names it, and wherever else
// the same number is printed.

import { extractFields } from '../fields/extract/extract-fields.ts';
import { type FindLine, MAX_LINE, MAX_LINES, type ReadLine, readLine } from './find-lines.ts';
import { FINDERS, type HideKind, type Push } from './finders.ts';
import { findIdentity, provenNumbers } from './identity-numbers.ts';
import { headedCells } from './table-cells.ts';

export interface HideSpan {
  kind: HideKind;
  /** Which of the lines. */
  line: number;
  /** In the line's composed text, without white space around it. */
  start: number;
  end: number;
  page?: number;
  value: string;
  /** Equal for the same value, however it is written. */
  key: string;
}

export interface HideSpans {
  spans: HideSpan[];
  /** Lines of which not everything could be looked at. */
  unread: number[];
}

export const MAX_HIDE_SPANS = 5000;
const SHORTEST_KEY = 4;
const SHORTEST_OCCURRENCE = 6;

/** Fields of documents that are hidden, and as what. */
const FIELD_KIND: Readonly<Record<string, HideKind>> = {
  'us.ssn': 'ssn',
  'us.itin': 'itin',
  'us.ein': 'ein',
  'us.routing': 'routing',
  'bank.account': 'account',
  'bank.iban': 'iban',
  'card.number': 'card',
  'vn.mst': 'taxcode',
  'vn.cccd': 'citizen',
  'passport.number': 'passport',
  'licence.number': 'licence',
  'birth.date': 'dob',
};

/** Sorted by line, then by start. Fails where the search fails, and says what it left out. */
export function findHideable(lines: readonly FindLine[]): HideSpans {
  const read = lines.slice(0, MAX_LINES).map(readLine);
  const unread = new Set<number>(lines.slice(MAX_LINES).map((_, at) => MAX_LINES + at));
  for (const [at, { text }] of lines.entries()) if (text?.length > MAX_LINE) unread.add(at);
  const spans: HideSpan[] = [];
  const taken = new Map<number, HideSpan[]>();

  const push = (kind: HideKind, line: number, from: number, to: number): void => {
    const { text, page } = read[line]!;
    let [start, end] = [from, to];
    while (start < end && /\s/.test(text[start]!)) start++;
    while (end > start && /\s/.test(text[end - 1]!)) end--;
    const others = taken.get(line) ?? [];
    if (start >= end || others.some((span) => start < span.end && span.start < end)) return;
    const value = text.slice(start, end);
    const key = hideKey(value);
    if (key.length < SHORTEST_KEY) return;
    if (spans.length >= MAX_HIDE_SPANS) {
      unread.add(line);
      return;
    }
    const span: HideSpan = { kind, line, start, end, ...(page !== undefined && { page }), value, key };
    spans.push(span);
    taken.set(line, [...others, span]);
  };

  findIn(read, push);
  const cells = headedCells(read);
  findIn(cells, (kind, cell, start, end) => {
    const { line, shift } = cells[cell]!;
    if (start + shift >= 0) push(kind, line, start + shift, end + shift);
  });
  for (const [line, start, end] of provenNumbers(read)) push('citizen', line, start, end);
  const kinds = new Map<string, HideKind>();
  for (const { key, kind } of spans) if (kind !== 'dob' && !kinds.has(key)) kinds.set(key, kind);
  for (const [key, places] of linesWith(read, [...kinds.keys()])) {
    for (const line of places) {
      for (const { start, end } of occurrences([read[line]!], key)) push(kinds.get(key)!, line, start, end);
    }
  }
  spans.sort((one, other) => one.line - other.line || one.start - other.start);
  return { spans, unread: [...unread].sort((one, other) => one - other) };
}

function findIn(lines: readonly ReadLine[], push: Push): void {
  for (const [at, { folded }] of lines.entries()) {
    if (/\d/.test(folded)) for (const find of FINDERS) find(lines, at, push);
  }
  for (const { field, source, line, start, end } of extractFields({ lines: [...lines] })) {
    const kind = FIELD_KIND[field];
    if (kind && source === 'lines' && line >= 0 && line < lines.length) push(kind, line, start, end);
  }
  for (const at of lines.keys()) findIdentity(lines, at, push);
}

/** Every place of a value, whatever stands between its characters. Short ones would be found in other numbers. */
export function occurrences(
  lines: readonly FindLine[],
  key: string,
): { line: number; start: number; end: number }[] {
  if (key.length < SHORTEST_OCCURRENCE) return [];
  const characters = Array.from(key, (character) => character.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'));
  const pattern = new RegExp(
    `(?<![\\p{L}\\p{N}])${characters.join('[\\s.‑–-]{0,3}')}(?![\\p{L}\\p{N}])`,
    'giu',
  );
  return lines.flatMap(({ text }, line) =>
    Array.from(text.matchAll(pattern), ({ 0: found, index }) => ({
      line,
      start: index,
      end: index + found.length,
    })),
  );
}

/** The lines that can hold a key. All keys are looked for at once, for a long list may hold thousands. */
function linesWith(lines: readonly FindLine[], keys: readonly string[]): Map<string, Set<number>> {
  const found = new Map(keys.map((key) => [key, new Set<number>()]));
  const byBeginning = Map.groupBy(
    keys.filter(({ length }) => length >= SHORTEST_OCCURRENCE),
    (key) => key.slice(0, SHORTEST_OCCURRENCE),
  );
  for (const [line, { text }] of lines.entries()) {
    const plain = hideKey(text);
    for (let at = 0; at + SHORTEST_OCCURRENCE <= plain.length; at++) {
      const same = byBeginning.get(plain.slice(at, at + SHORTEST_OCCURRENCE)) ?? [];
      for (const key of same) if (plain.startsWith(key, at)) found.get(key)!.add(line);
    }
  }
  return found;
}

/** The value's letters and digits, in small letters. */
export function hideKey(value: string): string {
  return value.replace(/[^\p{L}\p{N}]/gu, '').toLowerCase();
}
