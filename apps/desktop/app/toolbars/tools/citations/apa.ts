/*
 * Builds an APA entry as a list of plain and italic runs that the callers turn into markup.
 * Authors come first, then the date and the title; without authors the title moves to the front.
 * What follows depends on the type of the source, and the link comes last.
 */
import { apaAuthors } from './authors.ts';
import { type CitationRun, glue, glued, italic, italicStop, link, month, plain, space, stop } from './runs.ts';
import { type CitationSource, tidy } from './sources.ts';

export function apa(source: CitationSource): CitationRun[] {
  const authors = apaAuthors(source);
  const [title, container, type] = [tidy(source.title), tidy(source.container), tidy(source.type)];
  const titles =
    type === 'video'
      ? [italic(title), glued(' [Video].')]
      : [type === 'journal' || type === 'newspaper' ? plain(stop(title)) : italicStop(title)];
  const date = plain(`(${dateOf(source, type)}).`);
  const runs = authors ? [plain(stop(authors)), date, ...titles] : [...titles, date];
  if (type === 'journal') {
    const [volume, issue, pages] = [tidy(source.volume), tidy(source.issue), tidy(source.pages)];
    // Each part brings its own separator only if something stands before it. Volume 12, issue 3
    // and pages 45 give ', 12', '(3)' and ', 45' after a container, but '12' without one.
    const parts = [
      container && italic(container),
      volume && italic(container ? `, ${volume}` : volume),
      issue && plain(`(${issue})`),
      pages && plain(container || volume || issue ? `, ${pages}` : pages),
    ];
    runs.push(...glue([...parts, parts.some(Boolean) && plain('.')]));
  } else if (type === 'newspaper') {
    if (container) runs.push(...glue([italic(container), plain('.')]));
  } else if (type === 'book') {
    runs.push(plain(stop(tidy(source.publisher))));
  } else if (container !== authors) runs.push(plain(stop(container)));
  return space(runs, link(source));
}

function dateOf(source: CitationSource, type: string): string {
  const year = tidy(source.year) || 'n.d.';
  const day =
    type === 'website' || type === 'newspaper' ? [month(source), tidy(source.day)].filter(Boolean) : [];
  // With 2020, 'May' and 3 this is '2020, May 3'.
  return day.length ? `${year}, ${day.join(' ')}` : year;
}
