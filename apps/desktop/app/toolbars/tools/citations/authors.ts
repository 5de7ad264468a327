// Lists of authors as each style writes them.
import { type CitationAuthor, type CitationSource, tidy } from './sources.ts';

/**
 * An author whose names are both empty after tidying is dropped, such as the blank row that a new
 * source starts with.
 */
export function authorsOf({ authors }: CitationSource): CitationAuthor[] {
  return authors
    .map(({ first, last }) => ({ first: tidy(first), last: tidy(last) }))
    .filter(({ first, last }) => first || last);
}

/** "Ada B." is "A. B."; "Jean-Luc" is "J.-L.". */
export function initials(first: string): string {
  return first
    .split(/\s+/)
    .filter(Boolean)
    .map((name) =>
      name
        .split('-')
        .filter(Boolean)
        .map((part) => `${[...part][0]!.toUpperCase()}.`)
        .join('-'),
    )
    .join(' ');
}

export function fullName({ first, last }: CitationAuthor): string {
  return [first, last].filter(Boolean).join(' ');
}

/**
 * A missing half leaves no stray comma, so a sole name comes out as it is.
 */
export function invertedName({ first, last }: CitationAuthor): string {
  return [last, first].filter(Boolean).join(', ');
}

export function apaAuthors(source: CitationSource): string {
  // A name without a last part isn't shortened, since initials alone would tell nobody who it is.
  const names = authorsOf(source).map(({ first, last }) =>
    invertedName({ last, first: last ? initials(first) : first }),
  );
  // Of 21 names the first 19 and the last are written, and the 20th is left out.
  if (names.length > 20) return `${names.slice(0, 19).join(', ')}, … ${names.at(-1)}`;
  return joined(names, ', & ');
}

export function chicagoAuthors(source: CitationSource): string {
  // Only the first author, at index 0, is inverted.
  const names = authorsOf(source).map((author, at) => (at ? fullName(author) : invertedName(author)));
  if (names.length > 10) return `${names.slice(0, 7).join(', ')}, et al.`;
  return joined(names, ', and ');
}

export function mlaAuthors(source: CitationSource): string {
  const names = authorsOf(source).map((author, at) => (at ? fullName(author) : invertedName(author)));
  return names.length > 2 ? `${names[0]}, et al.` : joined(names, ', and ');
}

/**
 * Three names and ', & ' give 'A, B, & C', two give 'A, & B', and none gives an empty string.
 */
function joined(names: readonly string[], last: string): string {
  return names.length < 2 ? (names[0] ?? '') : `${names.slice(0, -1).join(', ')}${last}${names.at(-1)}`;
}
