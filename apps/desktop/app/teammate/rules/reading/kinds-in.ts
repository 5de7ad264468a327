// Which kinds of file a folded text speaks of, in English and Vietnamese.
import { topicsIn } from './topics-in.ts';

export const KIND_WORDS: Readonly<Record<string, RegExp>> = {
  photo: words('photos?|pictures?|pics?|images?|hinh(?: anh| chup)?|(?:buc|tam|file|nhung) anh|anh chup'),
  video: words('videos?|movies?|clips?|phim'),
  audio: words('audio|recordings?|voice (?:memos?|notes?)|ghi am'),
  pdf: words('pdfs?'),
  sheet: words('spreadsheets?|excel|bang tinh'),
  slides: words('presentations?|slides?|slide ?decks?|decks?|powerpoints?|bai thuyet trinh|ban trinh chieu'),
  doc: words('word (?:documents?|files?|docs?)|file word|van ban word'),
  archive: words('zips?|archives?|file nen'),
};

export function kindsIn(text: string): string[] {
  return Object.keys(KIND_WORDS).filter((kind) => KIND_WORDS[kind]!.test(text));
}

const KEPT_MAX = 2000;
const kept = new Map<string, boolean>();

/** Whether a word stands for files: "invoice", "photos". Each word of a sentence is looked up several times. */
export function isThing(word: string): boolean {
  let is = kept.get(word);
  if (is === undefined) {
    if (kept.size >= KEPT_MAX) kept.clear();
    is = topicsIn(word, 'hold').length > 0 || kindsIn(word).length > 0;
    kept.set(word, is);
  }
  return is;
}

function words(alternatives: string): RegExp {
  return new RegExp(`(?<![a-z0-9])(?:${alternatives})(?![a-z0-9])`);
}
