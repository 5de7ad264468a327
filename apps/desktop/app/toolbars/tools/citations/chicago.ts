/*
 * Builds a Chicago entry as plain and italic runs, with the year right after the authors, or after
 * the title if there are none. Journals, books and the other types then each get their own ending,
 * and the address closes the entry with a stop.
 */
import { chicagoAuthors } from './authors.ts';
import {
  type CitationRun,
  glue,
  italic,
  italicStop,
  link,
  month,
  plain,
  quotedTitle,
  space,
  stop,
} from './runs.ts';
import { type CitationSource, tidy } from './sources.ts';

export function chicago(source: CitationSource): CitationRun[] {
  const authors = chicagoAuthors(source);
  const [title, container, type] = [tidy(source.title), tidy(source.container), tidy(source.type)];
  const year = tidy(source.year) || 'n.d.';
  const runs = authors ? [plain(stop(authors)), plain(stop(year))] : [];
  runs.push(type === 'book' || type === 'video' ? italicStop(title) : plain(quotedTitle(title)));
  if (!authors) runs.push(plain(stop(year)));
  if (type === 'book') runs.push(plain(stop(tidy(source.publisher))));
  else if (type === 'journal') runs.push(...inJournal(source, container));
  else {
    const date = dateOf(source);
    // A date that is only the year would repeat what has been written above, so it needs at least
    // a month to be added.
    const isDated = date !== '' && date !== year;
    if (type === 'newspaper' && container) {
      runs.push(...glue([italic(container), plain(isDated ? `, ${date}.` : '.')]));
    } else runs.push(plain(stop(container)), plain(isDated ? stop(date) : ''));
  }
  const address = link(source);
  return space(runs, address && stop(address));
}

function inJournal(source: CitationSource, container: string): CitationRun[] {
  const [volume, issue, pages] = [source.volume, source.issue, source.pages].map(tidy);
  // Container 'Journal', volume 12, issue 3 and pages 45 make 'Journal 12 (3): 45.'.
  const place = [volume, issue && `(${issue})`].filter(Boolean).join(' ');
  const parts = [
    container && italic(container),
    place && plain(container ? ` ${place}` : place),
    pages && plain(container || place ? `: ${pages}` : pages),
  ];
  return glue([...parts, parts.some(Boolean) && plain('.')]);
}

function dateOf(source: CitationSource): string {
  const name = month(source);
  const [day, year] = [tidy(source.day), tidy(source.year)];
  // A day counts only with a month: 'May', 3 and 2020 give 'May 3, 2020', but 3 and 2020 alone
  // give '2020'.
  return [name, name && day && (year ? `${day},` : day), year].filter(Boolean).join(' ');
}
