/**
 * Others have written right beside what a step takes away, which kept their words apart from the next ones: a paragraph's end, or the
 * person's own words with a space in front.
 */
import { runTogether } from './words.ts';

/** `html` without words that are two on the page `now` or in what is `wanted`. */
export function withWordsApart(html: string, now: string, wanted: string): string {
  const [there, before] = [wordsIn(now), wordsIn(wanted)];
  const known = there.union(before);
  /** When that went, somebody had only begun the word that they were writing right in front of it. */
  const wasBehindBegun = (word: string) =>
    before.values().some((both) => {
      const begun = both.endsWith(word) && !there.has(both) ? both.slice(0, -word.length) : '';
      return begun !== '' && there.values().some((whole) => whole !== begun && whole.startsWith(begun));
    });
  return html.replace(WORD, (both) => {
    const letters = lettersOf(both);
    if (known.has(letters) || letters.length > LONGEST) return both;
    for (let at = 1; at < letters.length; at++) {
      const [first, second] = [letters.slice(0, at), letters.slice(at)];
      const isApart = known.has(first) && (known.has(second) || wasBehindBegun(second));
      if (isApart && runTogether(first, second))
        return both.replace(new RegExp(`^(?:(?:<[^<>]*>)*[^<>]){${at}}(?:</[^<>]*>)*`), '$& ');
    }
    return both;
  });
}

/** Pages of data or of Chinese have no spaces at all: each place in them would be tried. */
const LONGEST = 200;

function wordsIn(html: string): Set<string> {
  return new Set(html.match(WORD)?.map(lettersOf));
}

function lettersOf(word: string): string {
  return word.replace(/<[^<>]*>/g, '');
}

/** Parts of a word may have a look. Other tags, and the names of letters, end it. */
const WORD =
  /(?:<\/?(?:a|b|code|del|em|i|ins|mark|s|small|span|strong|sub|sup|u)(?:\s[^<>]*)?>|[^\s<>&])+|<[^<>]*>|&#?\w+;/g;
