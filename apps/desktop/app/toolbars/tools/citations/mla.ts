import { mlaAuthors } from './authors.ts';
import {
  type CitationRun,
  glue,
  italic,
  italicStop,
  link,
  MLA_MONTHS,
  month,
  plain,
  quotedTitle,
  space,
  stop,
  urlBare,
} from './runs.ts';
import { type CitationSource, tidy } from './sources.ts';

export function mla(source: CitationSource): CitationRun[] {
  const [title, container, year, url] = [source.title, source.container, source.year, source.url].map(tidy);
  const address = url ? urlBare(url) : link(source);
  const runs = [plain(stop(mlaAuthors(source)))];
  if (source.type === 'book') {
    const made = [tidy(source.publisher), year].filter(Boolean).join(', ');
    return space([...runs, italicStop(title!), plain(stop(made))], address && stop(address));
  }
  const date = [tidy(source.day), month(source, MLA_MONTHS), year].filter(Boolean).join(' ');
  const [volume, issue, pages] = [source.volume, source.issue, source.pages].map(tidy);
  const facts =
    source.type === 'journal'
      ? [volume && `vol. ${volume}`, issue && `no. ${issue}`, year, pages && `pp. ${pages}`]
      : [date];
  const details = [...facts, address].filter(Boolean).join(', ');
  runs.push(plain(quotedTitle(title!)));
  if (container)
    runs.push(
      ...glue(
        details ? [italic(`${container}, `), plain(details), plain('.')] : [italic(container), plain('.')],
      ),
    );
  else if (details) runs.push(plain(`${details}.`));
  return space(runs);
}
