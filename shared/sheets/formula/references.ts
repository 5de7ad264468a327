// References as they are written: "B7", "$B$7", "A1:C3". Columns count in letters, rows from 1; "$" only matters to
// whoever moves a formula.
import type { CellAddress, GridRect } from './values.ts';

/** Null when the text is no reference, or names row 0. */
export function parseRef(text: string): CellAddress | null {
  let [from, to] = [0, text.length];
  while (from < to && isBlank(text.charCodeAt(from))) from++;
  while (to > from && isBlank(text.charCodeAt(to - 1))) to--;
  const found = refAt(text, from);
  return found && found.end === to ? { row: found.row, col: found.col } : null;
}

/** The reference that begins at a place of a text, with the place behind it. Long texts are read so without cutting. */
export function refAt(text: string, from: number): (CellAddress & { end: number }) | null {
  let at = from;
  if (text.charCodeAt(at) === DOLLAR) at++;
  let col = 0;
  const letters = at;
  for (let letter = letterAt(text, at); letter > 0; letter = letterAt(text, ++at)) col = col * 26 + letter;
  if (at === letters) return null;
  if (text.charCodeAt(at) === DOLLAR) at++;
  let row = 0;
  const digits = at;
  for (let digit = text.charCodeAt(at) - 48; digit >= 0 && digit <= 9; digit = text.charCodeAt(++at) - 48) {
    row = row * 10 + digit;
  }
  return at === digits || row === 0 ? null : { row: row - 1, col: col - 1, end: at };
}

export function toRef(row: number, col: number): string {
  return colLetters(col) + (row + 1);
}

export function colLetters(col: number): string {
  let letters = '';
  for (let rest = col + 1; rest > 0; rest = Math.floor((rest - 1) / 26)) {
    letters = String.fromCharCode(65 + ((rest - 1) % 26)) + letters;
  }
  return letters;
}

/** The rectangle between two references, in whichever order they stand; null when either is none. */
export function rectBetween(from: string, to: string): GridRect | null {
  const [one, other] = [parseRef(from), parseRef(to)];
  return one && other && spanOf(one, other);
}

export function spanOf(one: CellAddress, other: CellAddress): GridRect {
  return {
    r0: Math.min(one.row, other.row),
    c0: Math.min(one.col, other.col),
    r1: Math.max(one.row, other.row),
    c1: Math.max(one.col, other.col),
  };
}

export function* addressesIn({ r0, c0, r1, c1 }: GridRect): Generator<CellAddress, void> {
  for (let row = r0; row <= r1; row++) for (let col = c0; col <= c1; col++) yield { row, col };
}

/** A range as a chart names it, or a single cell; null for anything else. */
export function parseRange(text: string): GridRect | null {
  const [, from, to] = RANGE.exec(text) ?? [];
  return from ? rectBetween(from, to ?? from) : null;
}

export function isInRect({ r0, c0, r1, c1 }: GridRect, row: number, col: number): boolean {
  return row >= r0 && row <= r1 && col >= c0 && col <= c1;
}

export function rangeText({ r0, c0, r1, c1 }: GridRect): string {
  return r0 === r1 && c0 === c1 ? toRef(r0, c0) : `${toRef(r0, c0)}:${toRef(r1, c1)}`;
}

const DOLLAR = 36;

/** 1 to 26, or 0 for anything else. */
function letterAt(text: string, at: number): number {
  const place = (text.charCodeAt(at) | 32) - 96;
  return place >= 1 && place <= 26 && text.charCodeAt(at) >= 65 ? place : 0;
}

function isBlank(code: number): boolean {
  return code <= 32 || code === 160;
}

const RANGE = /^\s*(\$?[a-z]{1,3}\$?\d{1,6})(?:\s*:\s*(\$?[a-z]{1,3}\$?\d{1,6}))?\s*$/i;
