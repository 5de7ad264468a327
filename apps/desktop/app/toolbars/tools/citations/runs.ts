// A reference entry is a line of runs, plain or italic, that find their spaces in the end.
import { type CitationSource, tidy } from './sources.ts';

export interface CitationRun {
  t: string;
  i?: true;
}

/** Before a run that follows the last one without a space. */
const GLUED = '\0';

export function plain(t: string): CitationRun {
  return { t };
}

export function italic(t: string): CitationRun {
  return { t, i: true };
}

/** Ended by a full stop, unless it ends in a sign that ends a sentence. */
export function stop(text: string): string {
  return !text || /[.!?…][”"’)]?$/.test(text) ? text : `${text}.`;
}

/** Follows the run before it without a space. */
export function glued(t: string): CitationRun {
  return plain(GLUED + t);
}

export function italicStop(text: string): CitationRun {
  return italic(stop(text));
}

export function glue(runs: readonly (CitationRun | false | '' | undefined)[]): CitationRun[] {
  return runs
    .filter((run): run is CitationRun => typeof run === 'object' && run.t !== '')
    .map((run, at) => (at ? { ...run, t: GLUED + run.t } : run));
}

export function quotedTitle(title: string): string {
  return `“${stop(title)}”`;
}

/** With spaces between the runs, neighbours of one kind joined, and no doubled signs. */
export function space(runs: readonly CitationRun[], linkText = ''): CitationRun[] {
  const merged: CitationRun[] = [];
  const add = ({ t, i }: CitationRun) => {
    const last = merged.at(-1);
    if (last && last.i === i) last.t += t;
    else merged.push(i ? { t, i } : { t });
  };
  for (const run of runs) {
    if (!run.t || run.t === GLUED) continue;
    if (run.t.startsWith(GLUED)) add({ ...run, t: run.t.slice(1) });
    else {
      if (merged.length && !/^[,.)]/.test(run.t)) add(plain(' '));
      add(run);
    }
  }
  if (linkText) add(plain(` ${linkText}`));
  return merged.map((run) => ({ ...run, t: run.t.replace(DOUBLED_STOP, '.').replace(/\s{2,}/g, ' ') }));
}

/** Not in an address, which stays as it is. */
const DOUBLED_STOP = /(?<!(?:[^\s/]\.[^\s/]+[/?#]|:\/\/)\S*)\.\s*\./g;

/** The address at the end of an entry. */
export function link({ url, doi }: CitationSource): string {
  const name = tidy(doi).replace(/^(?:https?:\/\/(?:dx\.)?doi\.org\/|doi:\s*)/i, '');
  return name ? `https://doi.org/${name}` : tidy(url);
}

/** As it is read aloud: without its scheme. */
export function urlBare(url: string): string {
  return url.replace(/^https?:\/\//i, '').replace(/\/$/, '');
}

const MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
);
/** Longer names are cut. */
export const MLA_MONTHS = 'Jan. Feb. Mar. Apr. May June July Aug. Sept. Oct. Nov. Dec.'.split(' ');

/** The name of a month that may be written as a number or a name. */
export function month(source: CitationSource, names: readonly string[] = MONTHS): string {
  const written = tidy(source.month);
  const at = /^\d+$/.test(written)
    ? Number(written) - 1
    : MONTHS.findIndex(
        (name) => written.length > 2 && name.toLowerCase().startsWith(written.toLowerCase().replace(/\.$/, '')),
      );
  return names[at] ?? '';
}
