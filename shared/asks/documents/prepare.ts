// A document is prepared once for all questions: cut into lines, its kind of paper told, its machine-readable zone read.

import { matchFamilies } from '../families/match-families.ts';
import type { DocRecord, PreparedDoc } from '../records/doc-record.ts';
import { dateOrderOf } from './dates.ts';
import { FAMILY_GENRES, genresOf } from './genres.ts';
import { parseMrz } from './machine-zone.ts';
import { saidLines } from './said-lines.ts';

const MOST_LINES = 400;
const ORDER_CHARS = 4000;
/** A run of characters as long as the checked part of a zone's line. */
const ZONE_RUN = /\S{28}/;

/** The lines of a document's text, with their letters composed. */
export function docLines(text: string): string[] {
  return text.normalize('NFC').split(/\r\n?|[\n\f\v\u2028\u2029]/);
}

/** The lines that hold something, trimmed; no more than `most`. */
export function filledLines(lines: readonly string[], most: number): string[] {
  const filled: string[] = [];
  for (const line of lines) {
    const text = line.trim();
    if (text) filled.push(text);
    if (filled.length === most) break;
  }
  return filled;
}

export function prepare(rec: DocRecord, year: number): PreparedDoc {
  const said = saidLines(docLines(rec.text).join('\n')).map(({ text }) => text);
  let lines = filledLines(said, MOST_LINES);
  let mrz = parseMrz(lines, year);
  if (!mrz && lines.some(hasZoneRun)) {
    const split = filledLines(lines.flatMap(zoneApart), MOST_LINES);
    mrz = parseMrz(split, year);
    if (mrz) lines = split;
  }
  return {
    rec,
    lines,
    mrz,
    genres: [...new Set([...genresOf(rec.name, lines, mrz), ...titleGenres(rec.name, lines)])],
    order: dateOrderOf(rec.text.slice(0, ORDER_CHARS)),
  };
}

const MAIL_HEAD = /^(?:from|to|cc|date|content-\S+|mime-version|message-id|received):/i;

/** What its name and its first lines call it, in whatever language. */
function titleGenres(name: string, lines: readonly string[]): string[] {
  const own = lines.filter((line) => !MAIL_HEAD.test(line)).slice(0, 3);
  const title = [name.replace(/[_.-]+/g, ' '), ...own].join('\n').slice(0, 400);
  // Of a mere "bolletta", nobody knows for what it is.
  return matchFamilies(title).flatMap(({ family }) =>
    family === 'utility-bill' ? [] : (FAMILY_GENRES[family] ?? []),
  );
}

function hasZoneRun(line: string): boolean {
  return line.includes('<') && ZONE_RUN.test(line);
}

/** Recognition may have joined the zone with other text: its pieces get lines of their own. */
function zoneApart(line: string): string[] {
  if (!hasZoneRun(line)) return [line];
  const pieces = line.split(/\s+/);
  const isZone = (piece: string): boolean => piece.length >= 28 && piece.includes('<');
  return [pieces.filter((piece) => !isZone(piece)).join(' '), ...pieces.filter(isZone)];
}
