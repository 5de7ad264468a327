// What is left of an ask for photos once its filters are taken out: the words that the phone looks for.
import { genericPictureKinds, genericStrip } from '#shared/asks/request/generic-words.ts';
import { foldWithMap, sourceRange } from '#shared/asks/text/fold-map.ts';
import { LEXICONS, lexes, oldestPhrases } from '#shared/asks/words/lexicons.ts';
import { genericStop, stopFold } from '#shared/asks/words/stop-words.ts';
import { fold } from '#shared/text/fold.ts';
import { askLanguages } from './ask-languages.ts';

/** Words for a kind of picture that say what is on it, too: "selfies" aren't any photos. */
const PHOTO_SORTS = 'selfie|portrait|polaroid|panorama|headshot|mugshot|tu suong|chan dung'
  .split('|')
  .map((sort) => sort.split(' '));
const SORT_IN_TEXT = new RegExp(
  `(?<!\\p{L})(?:${PHOTO_SORTS.map((words) => words.join(' ')).join('|')})(?:s|es)?(?!\\p{L})`,
  'gu',
);
const KIND_VERBS = wordSet('took taken take shot filmed film recorded record captured snapped chup quay');
const COUNT_WORDS = wordSet(
  'one two three four five six seven eight nine ten few couple several some last first mot hai ba bon nam sau bay tam chin muoi vai may',
);
const PHONE_STOP = wordSet(
  'the of from in on at with and or my me our all every any show find get see have i we that where when phone camera roll gallery library album cua tu trong o tren voi va toi minh tat ca cac nhung cho xem tim dien thoai',
);

/**
 * `keywords`: the ask without the words of its filters, which are `consumed`; `count`: how many are wanted. Empty when
 * nothing is looked for.
 */
export function phoneContent(
  q: string,
  keywords: string,
  consumed: readonly string[],
  appLang: string,
  count: number | null,
): string {
  if (!keywords.trim()) return '';
  const locales = askLanguages(q, consumed, appLang);
  const text = withoutKinds(genericStrip(keywords.trim(), locales, ['filler', 'frame', 'latest']), locales);
  const words = text.split(/\s+/).filter(Boolean);
  const folded = words.map(fold);
  const isPhrase = marked(folded, phrases());
  const isSort = marked(folded, PHOTO_SORTS);
  const particles = new Set(lexes(locales).flatMap((lexicon) => lexicon.particles));
  const stops = genericStop(locales);
  const hasSmallLetters = /\p{Ll}/u.test(q);
  const isWanted = (word: string, at: number): boolean => {
    const form = folded[at]!;
    if (particles.has(word) || !/[\p{L}\p{N}]/u.test(form) || isPhrase[at]) return false;
    // "US" isn't "us".
    if (isSort[at] || (hasSmallLetters && /^\p{Lu}{2,}$/u.test(word))) return true;
    if (KIND_VERBS.has(form) || COUNT_WORDS.has(form) || PHONE_STOP.has(form)) return false;
    return form !== String(count) && !stops.has(stopFold(word)) && !isKind(form, locales);
  };
  return words.filter(isWanted).join(' ');
}

function withoutKinds(typed: string, locales: readonly string[]): string {
  let text = typed.normalize('NFC');
  const { folded, map } = foldWithMap(text);
  const { length } = text;
  // Two languages may know the same word.
  let cut = length;
  for (const { start, end } of genericPictureKinds(folded, locales).reverse()) {
    const [from, to] = sourceRange(map, length, start, end);
    if (to > cut) continue;
    cut = from;
    const sorts = [...folded.slice(start, end).matchAll(SORT_IN_TEXT)].map(({ index, 0: sort }) =>
      text.slice(...sourceRange(map, length, start + index, start + index + sort.length)),
    );
    text = `${text.slice(0, from)} ${sorts.join(' ')} ${text.slice(to)}`;
  }
  return text;
}

function isKind(form: string, locales: readonly string[]): boolean {
  return genericPictureKinds(form, locales).some(({ start, end }) => start === 0 && end === form.length);
}

/** For each word, whether it belongs to one of the phrases. */
function marked(folded: readonly string[], list: readonly string[][]): boolean[] {
  const marks = folded.map(() => false);
  for (const phrase of list) {
    const last = phrase.length - 1;
    const fits = (word: string, at: number, from: number): boolean => {
      const typed = folded[from + at];
      return typed === word || (at === last && (typed === `${word}s` || typed === `${word}es`));
    };
    for (let from = 0; from + last < folded.length; from++) {
      if (phrase.every((word, at) => fits(word, at, from))) marks.fill(true, from, from + phrase.length);
    }
  }
  return marks;
}

let known: readonly string[][] | null = null;

/** Phrases that name a kind of picture, or which of them is meant, in folded words; the longest first. */
export function phrases(): readonly string[][] {
  known ??= [...new Set(writtenPhrases().map((phrase) => wordsIn(phrase).join(' ')))]
    .filter((phrase) => phrase && phrase.search(SORT_IN_TEXT) < 0)
    .map((phrase) => phrase.split(' '))
    .sort((a, b) => b.length - a.length);
  return known;
}

function writtenPhrases(): string[] {
  const ofLanguage = ['en', 'vi'].flatMap((locale) => {
    const { kinds, kindTokens, latest, oldest } = LEXICONS[locale]!;
    const named = (['photo', 'video', 'screenshot'] as const).flatMap((kind) => [
      ...(kindTokens[kind] ?? []),
      ...(kinds[kind] ?? []),
    ]);
    return [...named, ...latest, ...oldest];
  });
  return [...ofLanguage, ...oldestPhrases, 'chup man hinh', 'man hinh'];
}

function wordsIn(phrase: string): string[] {
  // A "$" in a table says that no ending may follow.
  return phrase.replace(/\$$/, '').split(/\s+/).map(fold).filter(Boolean);
}

function wordSet(words: string): ReadonlySet<string> {
  return new Set(words.split(' '));
}
