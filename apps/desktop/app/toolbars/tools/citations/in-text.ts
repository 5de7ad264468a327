// A citation as it stands in the text: "(Lovelace & Menabrea, 1843, p. 12)".
import type { InTextForm } from '#shared/documents/tool-commands.ts';
import { authorsOf } from './authors.ts';
import { type CitationSource, type CitationStyle, tidy } from './sources.ts';

export function inTextNames(source: CitationSource, style: string): string {
  const names = authorsOf(source).map(({ first, last }) => last || first);
  const [one, other, third] = names;
  if (!one) return `“${shortTitle(tidy(source.title))}”`;
  if (names.length === 1) return one;
  if (names.length === 2) return style === 'apa' ? `${one} & ${other}` : `${one} and ${other}`;
  return names.length === 3 && style !== 'apa' && style !== 'mla'
    ? `${one}, ${other}, and ${third}`
    : `${one} et al.`;
}

export function inTextForm(source: CitationSource, style: CitationStyle | string): InTextForm {
  const names = inTextNames(source, style);
  const year = tidy(source.year) || 'n.d.';
  if (style === 'apa') return { pre: `(${names}, ${year}`, sepOne: ', p. ', sepMany: ', pp. ', post: ')' };
  if (style === 'mla') return { pre: `(${names}`, sepOne: ' ', sepMany: ' ', post: ')' };
  return { pre: `(${names} ${year}`, sepOne: ', ', sepMany: ', ', post: ')' };
}

/** The first words, as far as the first sign. */
export function shortTitle(title: string): string {
  const head = title.split(/[:.?!–—]/)[0]!.trim() || title;
  const words = head.split(/\s+/);
  return words.length > 5 ? `${words.slice(0, 4).join(' ')}…` : head;
}
