// The words of a person's name, as all readers of people compare them.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';

const LONGEST_NAME = 60;
const MOST_WORDS = 5;

/** Words that stand where a name would, and belong to none. */
export const NOT_A_PERSON = phraseRe(
  (
    'llc|inc|corp|corporation|ltd|company|bank|department|office|agency|authority|government|republic|state of|united states|' +
    'city of|county|university|college|school|hospital|clinic|insurance|services|service|association|foundation|trust|' +
    'passport|license|licence|driver|identity|identification|card|number|name|surname|given|date|birth|expiry|issue|sex|' +
    'nationality|address|signature|holder|type|code|country|place|authority|male|female|valid|until|document|certificate|' +
    'invoice|receipt|statement|account|total|amount|policy|member|form|vehicle|vin|today|yesterday|tomorrow|monday|tuesday|' +
    'wednesday|thursday|friday|saturday|sunday|january|february|march|july|august|september|october|november|' +
    'december|công ty|ngân hàng|cộng hòa|cộng hoà|bộ công an|cục cảnh sát|ủy ban|uỷ ban|bệnh viện|họ tên|họ và tên|' +
    'ngày sinh|giới tính|quốc tịch|quê quán|việt nam|viet nam|thành phố|' +
    'república|reino de españa|république|bundesrepublik|gmbh|what|when|where|who|how'
  ).split('|'),
  'u',
);

/** Said before or after a name, folded. */
export const HONORIFIC: ReadonlySet<string> = new Set(
  (
    'mr mrs ms miss mx dr prof professor sir madam mme mlle herr frau señor señora sr sra srta doña ' +
    'ong ba phd md esq jr ii iii iv'
  )
    .split(' ')
    .map(fold),
);

const NAME_WORD = /^\p{L}[\p{L}\p{M}.'-]*$/u;

/** One to five folded words of a name, without honorifics; null for what is no person's name. */
export function personTokens(raw: string): string[] | null {
  const text = withoutAside(raw.slice(0, 400).normalize('NFC').replace(/\s+/g, ' '))
    .replace(/[,;:]+$/, '')
    .trim();
  if (!text || text.length > LONGEST_NAME || /[\d@/\\$€£]/.test(text)) return null;
  const folded = fold(text).replaceAll('’', "'");
  if (NOT_A_PERSON.test(folded)) return null;
  const words = folded
    .split(/[\s,]+/)
    .map((word) => word.replace(/^[.'-]+|[.'-]+$/g, ''))
    .filter((word) => word && !HONORIFIC.has(word));
  return words.length > 0 && words.length <= MOST_WORDS && words.every((word) => NAME_WORD.test(word))
    ? words
    : null;
}

/** Whether a folded word can be a person's name. */
export function isPersonWord(word: string): boolean {
  return !NOT_A_PERSON.test(word);
}

/** "Anna Lee - copy" is "Anna Lee". */
function withoutAside(text: string): string {
  const aside = text.search(/\s[-–—|·•]/);
  return (aside < 0 ? text : text.slice(0, aside)).trim();
}
