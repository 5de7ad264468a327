// What exactly a part of an ask leaves out, and the ask without it.

import { foldText } from '#shared/text/fold.ts';
import { kindsOfAsk } from '../../request/kinds-of-ask.ts';
import { LEXICONS } from '../../words/lexicons.ts';
import { wordSet } from '../ask-words.ts';
import { pluralKinds } from '../kinds/plural-kinds.ts';
import { NEG_SPACELESS, negMarkers } from './except-words.ts';

/** Said in such a part without being left out. */
export const NEG_FILLER = wordSet(
  'the a an any my our your from in on of with at by for ones one those these that this including ones from',
);
export const YEAR_SIDE = wordSet('year years from in nam tu ano annee jahr anno rok ano tahun yil');

const THINGS = 'thing|things|stuff|cosas|cosa|sachen|dinge|choses|coisas|もの|こと|东西|嘢'.split('|');
const KINDS =
  'pdf pdfs zip zips doc docs docx xlsx pptx csv csvs mp4 mp4s mov movs jpg jpgs png pngs email emails scan scans memo memos note notes photo video vid vids';
const ALWAYS_GONE = new Set(
  "not|without|except|excluding|khong|không|phai|phải|tru|trừ|isn't|isnt|no|kein|keine|keinen|geen".split('|'),
);

const MOST = 3;
const WORD = /[\p{L}\p{N}][\p{L}\p{N}\p{M}'’-]*/gu;
const YEAR = /^((?:19|20)\d\d)[年년]?$/u;
const LEADING_PARTICLES = /^[のでをはにがもとや]+/u;
const TRAILING_PARTICLES = /[のでをはにがもとや은는을를이가]+$/u;

let stops: ReadonlySet<string> | undefined;
let kinds: ReadonlySet<string> | undefined;

/** Words of such parts that leave nothing out by themselves. */
export function negStop(): ReadonlySet<string> {
  stops ??= new Set(
    [
      ...NEG_FILLER,
      ...Object.values(LEXICONS).flatMap(({ stop, particles }) => [...stop, ...particles]),
      ...THINGS,
    ].map(foldText),
  );
  return stops;
}

/** Whether a folded word names a kind of file, which counts even where a language has it among its stop words. */
export function negKind(word: string): boolean {
  kinds ??= new Set([
    ...pluralKinds(),
    ...Object.values(LEXICONS)
      .flatMap((lexicon) => Object.values(lexicon.kinds).flat())
      .filter((phrase) => !/\s/.test(phrase))
      .map(foldText),
    ...KINDS.split(' '),
  ]);
  return kinds.has(word);
}

/** The words that a part of an ask leaves out: at most three, or one year. `loose`: written without spaces. */
export function negWords(text: string, loose: boolean): string[] {
  let part = text.trim();
  if (loose) part = part.replace(LEADING_PARTICLES, '').replace(TRAILING_PARTICLES, '');
  const words = [...part.matchAll(WORD)].map(([raw]) => ({ raw, word: foldText(raw).replace(/[.'’]/g, '') }));
  const yearOf = (word: string): string | undefined => YEAR.exec(word)?.[1];
  const year = words.map(({ word }) => yearOf(word)).find(Boolean);
  if (year && words.every(({ word }) => yearOf(word) || YEAR_SIDE.has(word) || negStop().has(word)))
    return [year];
  return words
    .filter(({ word, raw }) => !negStop().has(word) || negKind(word) || kindsOfAsk(raw).kinds.length > 0)
    .slice(0, MOST)
    .map(({ word }) => word);
}

/** A query without what its ask leaves out, and without the words that say so. */
export function withoutNegated(query: string, { not }: { not: readonly (readonly string[])[] }): string {
  if (not.length === 0) return query;
  const negated = new Set(not.flat());
  const markers = negMarkers();
  const runs = [...[...negated].filter((word) => NEG_SPACELESS.test(word)), ...markers.runs].toSorted(
    (a, b) => b.length - a.length,
  );
  return query
    .split(/\s+/)
    .map((word) =>
      NEG_SPACELESS.test(word) ? runs.reduce((rest, run) => rest.replaceAll(run, ''), word) : word,
    )
    .filter((word) => {
      const folded = foldText(word);
      return (
        word !== '' &&
        !negated.has(folded.replace(/[^\p{L}\p{N}]/gu, '')) &&
        !markers.words.has(folded) &&
        !ALWAYS_GONE.has(word.toLowerCase())
      );
    })
    .join(' ');
}
