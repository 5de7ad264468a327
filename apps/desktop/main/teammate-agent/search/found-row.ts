// A found file as it is shown: with what of the ask's words stands in it, and where.
import { documentUnread } from '#shared/asks/documents/literals/readiness.ts';
import { braceEnd, openShell } from '#shared/asks/documents/literals/span-edges.ts';
import type { WhyEntry } from '#shared/asks/records/find-row.ts';
import { fold } from '#shared/text/fold.ts';
import type { FoundFile } from '../agent-core.ts';
import type { FileIndex, IndexedFile, Measured } from './file-index.ts';
import { placesOf } from './index-words.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

export interface RowFacts {
  file: IndexedFile;
  measured: Measured;
  score: number;
  /** The same, whatever its time. */
  share: number;
  fits: Pick<FoundFile, 'checks'>;
}

const SNIPPET_CHARS = 200;

export function rowOf(
  index: FileIndex,
  row: RowFacts,
  words: readonly string[],
  families: UnderstoodAsk['families'] = [],
): FoundFile {
  const { score, share, measured, fits } = row;
  const { ref, name, folder, kind, sizeBytes, mtimeMs, sensitive, reading, sha256, path, family, id } =
    row.file;
  const text = words.length > 0 ? index.textOf(id) : '';
  const isIn = (source: string) => words.filter((word) => placesOf([word], source, 1).length > 0);
  const said = (terms: readonly string[], source: string) => terms.map((word) => asWritten(word, source));
  const inName = isIn(name);
  const inText = isIn(text);
  const why: WhyEntry[] = [];
  if (inName.length > 0) why.push({ k: 'name', terms: said(inName, name) });
  if (inText.length > 0) why.push({ k: 'content', terms: said(inText, text) });
  // It was read as such a paper, whatever it is called.
  const papers = row.file.paper?.papers ?? [];
  if (
    families.some(
      (asked) => papers.includes(asked.family) && !asked.words.some((word) => inName.includes(word)),
    )
  )
    why.push({ k: 'looks' });
  const { durS, takenMs } = measured;
  // Pictures are found by their time, and by what took them.
  if (why.length === 0 && (kind === 'image' || kind === 'video')) {
    why.push({ k: 'looks' });
    // As the clock on the wall said.
    if (takenMs !== null) why.push({ k: 'taken', date: new Date(takenMs).toISOString().slice(0, 19) });
  }
  const snippet = snippetOf(text, inText);
  const holder = text && holderOf(row.file, text);
  return {
    ref,
    name,
    folder,
    kind,
    sizeBytes,
    modifiedAt: new Date(mtimeMs).toISOString(),
    score: Math.round(score * 1000) / 1000,
    text: Math.round(share * 1000) / 1000,
    path,
    sha256,
    why,
    ...(snippet && { snippet }),
    ...(durS !== null && { durS }),
    ...(takenMs !== null && { shotAt: new Date(takenMs).toISOString() }),
    ...(family && { family }),
    ...(row.file.paper?.papers.length && { papers: row.file.paper.papers }),
    ...(row.file.paper?.isAboutPerson && { isAboutPerson: true }),
    ...(holder && { holder }),
    ...(sensitive.length > 0 && { sensitive }),
    ...(reading !== 'whole' && { isUnread: true, ...(documentUnread({ name, kind }) && { partial: true }) }),
    ...fits,
  };
}

/** Of a paper of one person, as it writes them: "ANTON LINDQVIST" is Anton Lindqvist. */
function holderOf({ paper }: IndexedFile, text: string): string {
  const [words, ...others] = paper?.holders ?? [];
  if (!words || others.length > 0) return '';
  return words
    .map((word) => {
      const said = asWritten(word, text);
      return said.charAt(0).toUpperCase() + said.slice(1);
    })
    .join(' ');
}

/** With the accents that it has there: what says "Müller" doesn't say "muller". */
function asWritten(word: string, source: string): string {
  const [place] = placesOf([word], source, 1);
  const there = place && source.slice(...place).toLowerCase();
  return there && fold(there) === word ? there : word;
}

function snippetOf(text: string, words: readonly string[]): string {
  const [place] = placesOf(words, text, 1);
  if (!place) return '';
  const from = Math.max(0, place[0] - SNIPPET_CHARS / 4);
  const word = from === 0 ? 0 : text.indexOf(' ', from) + 1 || from;
  // A heading keeps its signs, and an object of data its end.
  const start = openShell(text, Math.min(word, place[0]));
  const end =
    text[start] === '{' ? Math.min(braceEnd(text, start), start + SNIPPET_CHARS) : place[0] + SNIPPET_CHARS;
  // Whole characters only.
  const cut = text.slice(start, end).toWellFormed();
  return cut.replace(/\s+/g, ' ').replaceAll('\ufffd', '').trim().slice(0, SNIPPET_CHARS);
}
