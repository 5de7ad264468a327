// The list of works at the end of a document.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { apa } from './apa.ts';
import { authorsOf } from './authors.ts';
import { chicago } from './chicago.ts';
import { mla } from './mla.ts';
import type { CitationRun } from './runs.ts';
import { type CitationSource, type CitationStyle, tidy } from './sources.ts';

/**
 * The record type makes a style without a formatter a compile error.
 */
const STYLES: Record<CitationStyle, (source: CitationSource) => CitationRun[]> = { apa, mla, chicago };

export function bibliographyEntry(source: CitationSource, style: CitationStyle): CitationRun[] {
  return STYLES[style](source);
}

/** By the first author, or the title without its article; then by year. */
export function sortForBibliography(sources: readonly CitationSource[]): CitationSource[] {
  const keyOf = (source: CitationSource) => {
    // A sole first name takes the place of the last name, so it sorts among the last names.
    const names = authorsOf(source).map(({ first, last }) => `${last || first} ${last ? first : ''}`);
    return names.length ? names.join(' ') : tidy(source.title).replace(/^(?:the|an?)\s+/i, '');
  };
  // Keys are worked out once for each source, not at each comparison. The sort works on the mapped
  // copy, so the caller's list keeps its order.
  return sources
    .map((source) => ({ source, key: keyOf(source), year: tidy(source.year) }))
    .sort((a, b) => collator.compare(a.key, b.key) || collator.compare(a.year, b.year))
    .map(({ source }) => source);
}

export function bibliographyHtml(
  sources: readonly CitationSource[],
  style: CitationStyle,
  heading: string,
): string {
  const entries = sortForBibliography(sources).map((source) => {
    // The text is escaped run by run, before the tags go around it, so the markup of a title shows
    // as text.
    const runs = bibliographyEntry(source, style).map(({ t, i }) =>
      i ? `<em>${escapeHtml(t)}</em>` : escapeHtml(t),
    );
    return `<p data-lx-bib-entry="${escapeHtml(source.id)}">${runs.join('')}</p>`;
  });
  return `<section data-lx-bibliography><h2>${escapeHtml(heading)}</h2>${entries.join('')}</section>`;
}

/**
 * Numeric comparison puts 'Part 2' before 'Part 10', and base sensitivity treats 'É' and 'e' as
 * equal.
 */
const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
