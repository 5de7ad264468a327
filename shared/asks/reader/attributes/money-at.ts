// Amounts of money: "$1,200.50", "500k", "2 triệu", "$200 something".

import type { AskToken } from '../../records/ask-token.ts';

export interface MoneyAmount {
  value: number;
  /** How many tokens it takes. */
  len: number;
  approx: boolean;
  /** A number and nothing that makes money of it. */
  bare: boolean;
}

/** Folded words after a number that make an amount of it. */
export const MONEY_WORDS: ReadonlyMap<string, number> = new Map(
  Object.entries({
    ...worth(
      1,
      'dollar dollars buck bucks usd euro euros eur pound pounds quid gbp dong vnd yen jpy pesos peso reais rupees inr won krw baht francs chf zloty pln rubles',
    ),
    ...worth(
      1,
      'рублей рубля рубль руб zł złotych złote zlotych lira liradan liraya tl rupiah rupiahs ريال ريالا درهم درهما جنيه دينار ليرة रुपये रुपए रुपयों 원 円 元 块 塊 蚊',
    ),
    ...worth(
      1000,
      'k thousand grand nghin ngan тысяч тысячи тыс tysięcy tysiecy tys ribu rb bin ألف हजार हज़ार',
    ),
    ...worth(
      1e6,
      'million millions mil mio trieu tr cu millones миллиона миллионов млн milionów milyon juta jt مليون',
    ),
    ...worth(1e9, 'billion billions ty ti'),
  }),
);

const SIGN = '[$€£¥₫₹₩฿₽₺]';
const AMOUNT = '\\d(?:[\\d.,]*\\d)?[km]?';
const MARKED = new RegExp(
  `${SIGN}\\s?(${AMOUNT})(?![\\p{L}\\d])|(?<![\\p{L}\\d.,])(${AMOUNT})\\s?${SIGN}`,
  'giu',
);
const NUMBER = /^(\d[\d.,]*)([km])?$/i;
const ROUGH = new Set(['something', 'ish']);

/** The amounts beside a currency sign, as they were typed, in small letters. */
export function markedAmounts(ask: string): ReadonlySet<string> {
  return new Set([...ask.matchAll(MARKED)].map(([, before, after]) => (before ?? after)!.toLowerCase()));
}

/** The amount that begins at a token. */
export function moneyAt(
  tokens: readonly AskToken[],
  at: number,
  marked: ReadonlySet<string>,
  bareAllowed = false,
): MoneyAmount | null {
  let text = (tokens[at]?.raw ?? '').replace(/[,.]$/, '');
  let next = at + 1;
  const rest = (tokens[next]?.raw ?? '').replace(/[,.]$/, '');
  // A comma parts two tokens: "1,200.50", and "12,50" as most of Europe writes it.
  const isGrouped =
    /^\d{1,3}$/.test(text) &&
    ((/^\d{3}(?:\.\d{1,2})?$/.test(rest) && marked.has(`${text}.${rest}`)) ||
      (/^(?:\d{1,2}|\d{3}(?:\.\d{1,2})?)$/.test(rest) && marked.has(`${text},${rest}`)));
  if (isGrouped) {
    text = `${text},${rest}`;
    next++;
  }
  const [, digits, suffix = ''] = NUMBER.exec(text) ?? [];
  if (digits === undefined) return null;
  const number = Number(digits.replace(/[,.](?=\d{3}(?:\D|$))/g, '').replace(',', '.'));
  if (!Number.isFinite(number)) return null;
  const word = MONEY_WORDS.get(tokens[next]?.f ?? '');
  const isMarked = isGrouped || marked.has(text.toLowerCase());
  const bare = !isMarked && suffix === '' && word === undefined;
  if (bare && !bareAllowed) return null;
  if (word !== undefined) next++;
  const factor = suffix === '' ? 1 : suffix.toLowerCase() === 'k' ? 1000 : 1e6;
  const approx = ROUGH.has(tokens[next]?.f ?? '');
  if (approx) next++;
  const value = number * factor * (word ?? 1) + (approx && number % 100 === 0 ? 50 : 0);
  return { value, len: next - at, approx, bare };
}

function worth(value: number, words: string): Record<string, number> {
  return Object.fromEntries(words.split(' ').map((word) => [word, value]));
}
