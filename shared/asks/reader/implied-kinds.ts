// Kinds of file that an ask means without a word for them: "mom and me at the beach" asks for pictures.

import { foldText } from '#shared/text/fold.ts';
import { Lru } from '../text/lru.ts';
import { askTokens } from '../time/tokens.ts';
import { askSprintOn } from './ask-sprint.ts';
import { DOC_NOUNS, PAGED, phraseSet, wordSet } from './ask-words.ts';
import { closedHits } from './attributes/closed.ts';
import { joinTokens } from './joined-tokens.ts';
import { familiesOf, kindsNamed } from './named-things.ts';
import { peopleInPlace } from './people/people-ask.ts';

export const EN_PICTURE = wordSet(
  'selfie selfies headshot headshots portrait portraits wallpaper wallpapers photogenic photographed',
);
const SEEN_THINGS = wordSet(
  'sunset sunsets sunrise sunrises rainbow rainbows skyline fireworks waterfall waterfalls snowman puppy puppies kitten kittens bouquet tattoo tattoos haircut hairstyle outfit outfits',
);
export const SEEN_PAIRS = phraseSet(
  'looks like|looked like|dressed as|dressed up|standing next|sitting on|taken at|taken by|taken with|blowing out|holding hands|in costume',
);

const OCCASIONS = wordSet(
  'wedding weddings birthday birthdays party parties graduation honeymoon vacation vacations holiday holidays trip trips picnic reunion christening baptism prom christmas xmas halloween thanksgiving easter',
);
/** What may follow an occasion that was seen, and not one that was planned or paid. */
export const OCCASION_AFTER =
  /^(?:['’]s)?\s*(?:$|(?:in|at|on|with|last|this|from|of|when|where|19\d\d|20\d\d)(?![\p{L}\p{N}]))/u;
/**
 * A point and two to five letters or digits, as in "report.pdf"; a longer run does not count.
 */
const EXTENSION = /\.[a-z0-9]{2,5}(?![a-z0-9])/i;

export function isSeenThing(word: string): boolean {
  return SEEN_THINGS.has(word);
}

/** Whether only such a thing says that an ask is for pictures, or "smiling" and the like in any language: people film that, too. */
export function mayBeFilmed(ask: string): boolean {
  const tokens = askTokens(ask);
  const isSeen =
    tokens.some(({ f }) => isSeenThing(f)) || closedHits(joinTokens(tokens).text, 'picture').length > 0;
  // A word such as "selfie", or any kind named outright, settles the matter and rules film out.
  return isSeen && !tokens.some(({ f }) => EN_PICTURE.has(f)) && kindsNamed(ask).size === 0;
}

export function occasionWord(word: string): boolean {
  return OCCASIONS.has(word);
}

/**
 * Callers with the same ask get the same array, so they must not change it.
 */
const IMPLIED = new Lru<string, ImpliedKinds>(500);

export type ImpliedKinds = ['image'] | ['image', 'video'] | null;

export function impliedKinds(ask: string): ImpliedKinds {
  // The fresh reading depends on this switch, so it is part of the key; otherwise an answer found
  // under one setting would be served under the other.
  const key = (askSprintOn() ? '1' : '0') + ask;
  let kinds = IMPLIED.get(key);
  // Null is an answer too and is cached; undefined alone means that the ask has not been read yet.
  if (kinds === undefined) IMPLIED.set(key, (kinds = impliedKindsFresh(ask)));
  return kinds;
}

/**
 * The tests run from the surest to the weakest, and the first that fits decides. Occasions come
 * last and count only while the switch is on.
 */
export function impliedKindsFresh(ask: string): ImpliedKinds {
  const tokens = askTokens(ask);
  if (tokens.length === 0) return null;
  // At the last token the pair ends in "undefined", which matches no listed pair.
  const isSeen = tokens.some(
    ({ f }, at) => EN_PICTURE.has(f) || isSeenThing(f) || SEEN_PAIRS.has(`${f} ${tokens[at + 1]?.f}`),
  );
  const namesFamily = (): boolean => familiesOf(ask).length > 0;
  // Listed English words decide at once, but picture words from the closed lists give way when the
  // ask names a family of papers.
  if (isSeen || (closedHits(joinTokens(tokens).text, 'picture').length > 0 && !namesFamily())) return ['image'];
  if (peopleInPlace(tokens, ask)) return ['image', 'video'];
  if (!askSprintOn()) return null;
  const folded = foldText(ask.normalize('NFC')).toLowerCase();
  // An occasion counts at the end of the ask, before another occasion, or before a fitting
  // continuation. "Birthday 2019" passes because " 2019" follows, and "christmas party" by its
  // second word, but "birthday invoice" fails all three.
  const isOccasion = tokens.some(({ f }, at) => {
    if (!occasionWord(f)) return false;
    const next = tokens[at + 1]?.f;
    const place = folded.indexOf(f);
    return (
      next === undefined ||
      occasionWord(next) ||
      (place >= 0 && OCCASION_AFTER.test(folded.slice(place + f.length)))
    );
  });
  // A word for a paper or a file name with an extension outweighs the occasion.
  const isPaper = tokens.some(({ f }) => PAGED.has(f) || DOC_NOUNS.has(f)) || EXTENSION.test(ask);
  return isOccasion && !isPaper && !namesFamily() && kindsNamed(ask).size === 0 ? ['image', 'video'] : null;
}
