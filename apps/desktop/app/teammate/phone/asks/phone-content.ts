// What is left of an ask for photos once its filters are taken out: the words that the phone looks for.
import { genericPictureKinds, genericStrip } from '#shared/asks/request/generic-words.ts';
import { foldWithMap, sourceRange } from '#shared/asks/text/fold-map.ts';
import { LEXICONS, lexes, oldestPhrases } from '#shared/asks/words/lexicons.ts';
import { genericStop, stopFold } from '#shared/asks/words/stop-words.ts';
import { spelling } from '#shared/asks/words/typed-so.ts';
import { fold } from '#shared/text/fold.ts';
import { askLanguages } from './ask-languages.ts';

/** Words for a kind of picture that say what is on it, too: "selfies" aren't any photos. */
const PHOTO_SORTS = 'selfie|portrait|polaroid|panorama|headshot|mugshot|tu suong|chan dung'
  .split('|')
  .map((sort) => sort.split(' '));
/** With those that are a sort only beside the word for a photo: "ảnh cưới" are wedding photos. */
const SORT_IN_TEXT = new RegExp(
  `(?<!\\p{L})(?:${PHOTO_SORTS.map((words) => words.join(' ')).join('|')}|cuoi)(?:s|es)?(?!\\p{L})`,
  'gu',
);
/** Verbs, counts and whatever else is said around the pictures; with their accents. */
const SMALL_WORDS = (
  'took taken take shot filmed film recorded record captured snapped chụp quay ' +
  'one two three four five six seven eight nine ten few couple several some last first một hai ba bốn năm sáu bảy tám chín mười vài mấy ' +
  'the of from in on at with and or my me our all every any show find get see have i we that where when phone camera roll gallery library album ' +
  'của từ trong ở trên với và tôi mình tất cả các những cho xem tìm điện thoại'
).split(' ');
const SMALL_FORMS: ReadonlySet<string> = new Set(SMALL_WORDS.map(fold));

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
  const isPhrase = marked(words, phrases());
  const isSort = marked(folded, PHOTO_SORTS);
  const particles = new Set(lexes(locales).flatMap((lexicon) => lexicon.particles));
  const stops = genericStop(locales);
  const hasSmallLetters = /\p{Ll}/u.test(q);
  const names = namesIn(q);
  const small = [...SMALL_WORDS, ...lexes(locales).flatMap((lexicon) => lexicon.stop)];
  // "Mẹ" is no "me", though its accents are all that tells them apart.
  const isSmall = (word: string, form: string): boolean =>
    (SMALL_FORMS.has(form) || stops.has(stopFold(word))) && small.some((other) => isSpelledSo(word, other));
  const isWanted = (word: string, at: number): boolean => {
    const form = folded[at]!;
    if (particles.has(word) || !/[\p{L}\p{N}]/u.test(form) || isPhrase[at]) return false;
    // "US" isn't "us".
    if (isSort[at] || (hasSmallLetters && /^\p{Lu}{2,}$/u.test(word))) return true;
    if (form === String(count) || isKind(form, locales)) return false;
    return names.has(word) || !isSmall(word, form);
  };
  return words.filter(isWanted).join(' ');
}

/** "Ảnh bà ngoại", "ảnh con": elsewhere, these words say you and I, or count things. */
const FAMILY =
  /(?<=(?:ảnh|hình|video|clip|của|với) )(?:con|bà|ông|cô|chú|bác|bé|em|anh|chị)(?= *$| (?:gái|trai|nội|ngoại|tôi|mình)(?!\p{L}))/giu;

/** "Photos with Will": behind small letters, a capital begins a name, which may go on. */
function namesIn(q: string): ReadonlySet<string> {
  const words = q.match(/[\p{L}\p{M}'’-]+/gu) ?? [];
  const isCapital = words.map((word) => /^\p{Lu}\p{Ll}/u.test(word));
  const names = new Set<string>(q.normalize('NFC').match(FAMILY) ?? []);
  words.forEach((word, at) => {
    const isBehindSmall = at > 0 && !isCapital[at - 1] && /^\p{Ll}/u.test(words[at - 1]!);
    if (isCapital[at] && (isBehindSmall || names.has(words[at - 1] ?? ''))) names.add(word);
  });
  return names;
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

/** Without accents, a word may be any that has the same letters; with them, it is only itself. */
function isSpelledSo(typed: string, word: string): boolean {
  return typed.toLowerCase() === fold(typed) || spelling(typed.toLowerCase()) === spelling(word);
}

/** For each word, whether it belongs to one of the phrases. */
function marked(typed: readonly string[], list: readonly string[][]): boolean[] {
  const folded = typed.map(fold);
  const marks = folded.map(() => false);
  for (const phrase of list) {
    const last = phrase.length - 1;
    const fits = (word: string, at: number, from: number): boolean => {
      const [form, known] = [folded[from + at], fold(word)];
      const isSame = form === known || (at === last && (form === `${known}s` || form === `${known}es`));
      return isSame && isSpelledSo(typed[from + at]!, word);
    };
    for (let from = 0; from + last < folded.length; from++) {
      if (phrase.every((word, at) => fits(word, at, from))) marks.fill(true, from, from + phrase.length);
    }
  }
  return marks;
}

let known: readonly string[][] | null = null;

/** Phrases that name a kind of picture, or which of them is meant, as they are written; the longest first. */
export function phrases(): readonly string[][] {
  known ??= [...new Set(writtenPhrases().map((phrase) => wordsIn(phrase).join(' ')))]
    .filter((phrase) => phrase && fold(phrase).search(SORT_IN_TEXT) < 0)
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
  return [...ofLanguage, ...oldestPhrases, 'chụp màn hình', 'màn hình'];
}

function wordsIn(phrase: string): string[] {
  // A "$" in a table says that no ending may follow.
  return phrase.replace(/\$$/, '').normalize('NFC').toLowerCase().split(/\s+/).filter(Boolean);
}
