// Whether an ask is after one thing or many: "the photo of all my dogs" is one photo.

import { foldText } from '#shared/text/fold.ts';
import { pluralKinds } from '../reader/kinds/plural-kinds.ts';
import type { RequestReadingV2 } from '../records/request-reading.ts';
import { askLocales } from '../words/ask-locales.ts';
import type { Breadth } from './cut.ts';

/** The most that is read of an ask. */
const READ = 300;

/**
 * Letters and digits on either side rule a match out, so "of" isn't found inside "office". A space
 * in a list stands for one to three whitespace characters. Without the g flag the patterns keep no
 * position from one call to the next.
 */
const word = (words: string, flags = 'iu'): RegExp =>
  new RegExp(`(?<![\\p{L}\\p{N}])(?:${words.replaceAll(' ', '\\s{1,3}')})(?![\\p{L}\\p{N}])`, flags);

/** Introduces what a picture shows. */
export const SHOWS = word('of|with|showing|that shows?|where|in which|from when|having|có|chụp|quay|của');
export const PLURAL_MEDIA = word(
  'photos|pictures|pics|images|selfies|snaps|screenshots|screen shots|videos|vids|clips|recordings|files|docs|documents|pdfs|(?:các|những|mấy) (?:tấm |bức |file |cái )?(?:ảnh|hình|video|clip|file)',
);
export const ALL_WORD = word('all|every|everything|tất cả|tat ca|toàn bộ|toan bo|mọi');
export const WHOLE = word('whole|entire|complete|full set|album|collection|cả bộ|trọn bộ|nguyên bộ');
/**
 * "Last photo" names one thing, while "last photos" and "last week" don't count.
 */
export const SUPERLATIVE = word(
  'latest|newest|oldest|earliest|most recent|biggest|largest|smallest|longest|shortest|best|worst|closest|very first|very last|last(?= (?:photo|picture|pic|image|video|clip|screenshot|file|one)(?!s))|first(?= (?:photo|picture|pic|image|video|clip|screenshot|file|one)(?!s))|[\\p{L}]{2,8} nhất',
);
export const EXACT = word(
  'the one|that one|just one|only one|exactly one|a single|the exact|that exact|the specific|một tấm|một cái|đúng cái|duy nhất',
);

/** "Dateien von gestern", "fotos de Italia" */
function saysMany(ask: string, head: string): boolean {
  const words = head.match(/[\p{L}\p{M}]+/gu) ?? [];
  return askLocales(ask)[0] !== 'en' && words.some((one) => pluralKinds().has(foldText(one)));
}

export function askBreadth(
  text: string,
  {
    items,
    wantsAll,
    shape,
    wantsLatest,
  }: Pick<RequestReadingV2, 'items' | 'wantsAll' | 'shape' | 'wantsLatest'>,
): Breadth {
  const ask = text.slice(0, READ).normalize('NFC');
  const shows = SHOWS.exec(ask);
  // Plurals and "all" count only before the first such word. In "the photo of all my dogs" the
  // head is "the photo ", so the "all" belongs to the dogs and not to the photo.
  const head = shows ? ask.slice(0, shows.index) : ask;
  const namesMany = PLURAL_MEDIA.test(head) || WHOLE.test(head) || saysMany(ask, head);
  const namesSet = !shows || namesMany || ALL_WORD.test(head);
  const isSuperlative = SUPERLATIVE.test(ask);
  // The order of these tests matters: two items win over everything below, and a superlative has
  // to get past wantsAll to reach "one".
  if ((items?.length ?? 0) >= 2) return 'many';
  if (wantsAll && namesSet && !isSuperlative) return 'many';
  if (shape === 'field' || EXACT.test(ask) || wantsLatest || isSuperlative) return 'one';
  // A set whose "all" stands only after the head isn't taken as many.
  return (shape === 'set' && namesSet) || namesMany ? 'many' : 'any';
}
