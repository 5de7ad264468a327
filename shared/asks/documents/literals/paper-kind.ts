import { fold } from '#shared/text/fold.ts';
import type { DocRecord } from '../../records/doc-record.ts';
import { genresOf, ID_GENRES } from '../genres.ts';
import { parseMrz } from '../machine-zone.ts';
import { docLines, filledLines } from '../prepare.ts';

export interface PaperKind {
  /** The strongest first. */
  genres: string[];
  /** It is a person's identity paper. */
  person: boolean;
  /** Folded words of the first lines. */
  head: Set<string>;
}

const MOST_LINES = 120;

/** What kind of paper a file is, by its name and its beginning. */
export function paperKind(rec: Pick<DocRecord, 'name'>, text: string, year: number): PaperKind {
  const lines = filledLines(docLines(text), MOST_LINES);
  const zone = parseMrz(lines, year);
  const genres = genresOf(rec.name, lines, zone);
  return {
    genres,
    person: zone !== null || genres.some((genre) => ID_GENRES.includes(genre)),
    head: new Set(fold(lines.slice(0, 3).join('\n')).match(/[\p{L}\p{M}]{3,}/gu)),
  };
}
