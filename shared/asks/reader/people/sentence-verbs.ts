// "Find the lease" begins with a capital, and Find is nobody.

import { foldText } from '#shared/text/fold.ts';
import { wordSet } from '../ask-words.ts';
import { familiesOf } from '../named-things.ts';
import { isVnGivenName, isVnSurname } from './given-names.ts';
import { looksVietnamese } from './looks-vietnamese.ts';

export const EN_AFTER_VERB = wordSet(
  'me us the my our your his her their a an it all any some every for up out over that this these those to please if when where what which you i we',
);
export const VI_AFTER_VERB = wordSet(
  'cho giup gium dum ho lai toi minh em anh chi cac nhung cai tat file hinh hop hoa giay ban xem tim gui duoc khong',
);

/**
 * Only the entries of three letters or more matter to opensSentence, whose pattern already passes
 * over shorter words before a full stop.
 */
const NO_SENTENCE_END = wordSet('dr mr mrs ms prof st no vs etc');
const CAPITALISED = /(?<![\p{L}\p{M}])\p{Lu}[\p{L}\p{M}]*/gu;
/**
 * Sticky, so it matches only at the lastIndex set before each use. It crosses spaces and commas
 * but no full stop, so a word of the next sentence is never taken.
 */
const NEXT_WORD = /[\s,]+([\p{L}\p{M}]+)/uy;
/** More than any quotes, spaces and word before a sentence. */
const LOOK_BACK = 80;

/** The folded words of a composed text that have their capital only because a sentence begins with them. */
export function sentenceVerbs(text: string): Set<string> {
  const families = familiesOf(text);
  const isVietnamese = looksVietnamese(text);
  const firstLetter = text.search(/\S/);
  const verbs = new Set<string>();
  const elsewhere = new Set<string>();
  for (const { 0: word, index } of text.matchAll(CAPITALISED)) {
    const name = foldText(word);
    if (index !== firstLetter && !opensSentence(text.slice(Math.max(0, index - LOOK_BACK), index))) {
      elsewhere.add(name);
      continue;
    }
    const end = index + word.length;
    NEXT_WORD.lastIndex = end;
    const next = NEXT_WORD.exec(text)?.[1] ?? '';
    // After a failed match lastIndex is back at 0, so this place means something only where `next`
    // isn't empty.
    const nextAt = NEXT_WORD.lastIndex - next.length;
    const isLower = /^\p{Ll}/u.test(next);
    const isVerb =
      families.some((hit) => index >= hit.start && end <= hit.end) ||
      (isLower && EN_AFTER_VERB.has(foldText(next))) ||
      (isVietnamese &&
        next !== '' &&
        (VI_AFTER_VERB.has(foldText(next)) ||
          families.some(({ start }) => start === nextAt) ||
          (isLower && !isVnGivenName(name) && !isVnSurname(name))));
    if (isVerb) verbs.add(name);
  }
  // Must wait until the loop is over, since the capital in mid-sentence may come after the one
  // that opens a sentence.
  for (const name of elsewhere) verbs.delete(name);
  return verbs;
}

function opensSentence(before: string): boolean {
  if (/\n\s*$/.test(before) || /[!?][\s"'“”‘’«»(]*$/.test(before)) return true;
  // In "the lease. Send" the word before the stop is "lease", so a sentence opens; after "Prof."
  // none does.
  const word = /(\p{L}{3,})\.[\s"'“”‘’«»(]*$/u.exec(before)?.[1];
  return word !== undefined && !NO_SENTENCE_END.has(word.toLowerCase());
}
