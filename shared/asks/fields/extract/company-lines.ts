// How companies write their names: with a legal form at the end, or in capitals with a word like "Partners".

import { nameTokens } from '../name-tokens.ts';

const LONGEST = 160;
const MOST_WORDS = 8;

/** Legal forms in the cases in which they are written; a name's own letters must keep theirs. */
const FORMS =
  'llc l.l.c llp pllc lp inc incorporated corp corporation ltd plc jsc gmbh s.a s.l s.r.l sarl sas b.v n.v'
    .split(' ')
    .flatMap((form) => [form, form.toUpperCase(), form[0]!.toUpperCase() + form.slice(1)])
    .concat('GmbH')
    .sort((a, b) => b.length - a.length)
    .map((form) => form.replaceAll('.', '\\.'))
    .join('|');
const ENDING = `[\\s,](?:${FORMS})(?![\\p{L}\\p{N}])\\.?`;
const NAME_WORD = '(?:[\\p{Lu}\\p{N}&("“][^\\s:：;|@]*|of|and|the|for|de|du|dba)';

/** A legal form at the end of a name. */
export const COMPANY_TAIL_RE = new RegExp(`${ENDING}$`, 'u');
export const COMPANY_LINE_RE = new RegExp(`^(?=.{2,150}${ENDING}$)${NAME_WORD}(?: ${NAME_WORD}){1,14}$`, 'u');
export const VN_COMPANY_LINE_RE =
  /^(?!.* (?:chúng tôi|xin|được|là|sẽ|đã|của) )(?:tổng )?(?:công ty|ngân hàng|doanh nghiệp|tập đoàn|hợp tác xã|hộ kinh doanh|chi nhánh công ty)\s[^:：;|@]{2,150}$/iu;
/** Words that only companies and institutions have in their names. */
export const COMPANY_WORD_RE =
  /(?<!\p{L})(?:company|bank|group|holdings?|solutions|consulting|partners|associates|studios?|agency|systems|technologies|industries|enterprises?|university|hospital|clinic|restaurant|realty|properties|foundation|trust|stores?|market|logistics|construction|labs?|công ty|ngân hàng|tập đoàn|tnhh|cổ phần|doanh nghiệp)(?!\p{L})/iu;
export const TITLE_COMPANY_RE = new RegExp(
  `^(?=.{0,90}${COMPANY_WORD_RE.source})[\\p{L}\\p{N}&.,'’ -]{3,100}$`,
  'iu',
);
/** A name with its legal form, at the beginning of a longer line. */
export const LEAD_COMPANY_RE = new RegExp(
  `^(?:${NAME_WORD}(?: ${NAME_WORD}){0,10}?${ENDING}|C(?:ông ty|ÔNG TY)\\s[^,:：;|@–-]{3,120})`,
  'u',
);

const SMALL_WORDS = new Set(['of', 'and', 'the', 'de', 'du', '&']);

/** Whether a line is a company's name and nothing else. */
export function isCompanyLine(text: string): boolean {
  if (!text || text.length > LONGEST || nameTokens(text).length === 0) return false;
  if (COMPANY_LINE_RE.test(text) || VN_COMPANY_LINE_RE.test(text)) return true;
  const words = text.split(/\s+/);
  return (
    TITLE_COMPANY_RE.test(text) &&
    words.length <= MOST_WORDS &&
    words.every((word) => /^[\p{Lu}\p{N}&]/u.test(word) || SMALL_WORDS.has(word.toLowerCase()))
  );
}
