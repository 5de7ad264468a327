// The banks that asks and documents name.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';

/** Their usual spellings; where two are one bank, the first is reported. */
export const BANK_NAMES: readonly string[] = [
  'Vietcombank',
  'Techcombank',
  'VietinBank',
  'BIDV',
  'Agribank',
  'MB Bank',
  'MBBank',
  'ACB',
  'TPBank',
  'VPBank',
  'Sacombank',
  'HDBank',
  'VIB',
  'SHB',
  'OCB',
  'SCB',
  'SeABank',
  'Eximbank',
  'MSB',
  'LienVietPostBank',
  'LPBank',
  'Nam A Bank',
  'Bac A Bank',
  'Shinhan Bank',
  'HSBC',
  'Standard Chartered',
  'Chase',
  'JPMorgan Chase',
  'Bank of America',
  'Wells Fargo',
  'Citibank',
  'Citi',
  'U.S. Bank',
  'US Bank',
  'PNC',
  'Capital One',
  'TD Bank',
  'Truist',
  'Silicon Valley Bank',
  'SVB',
  'Mercury',
  'First Republic',
  'Fifth Third',
  'Citizens Bank',
  'Santander',
  'Barclays',
  'Brex',
  'Relay',
];

/** Folded words that show that a bank is spoken of. */
export const BANK_WORDS: readonly string[] = [
  'bank',
  'banking',
  'ngan hang',
  'chi nhanh',
  'branch',
  'swift',
  'bic',
  'beneficiary bank',
  'wire',
  'direct deposit',
  'credit union',
];

/** The names of banks in folded text. */
export const BANK_RE = phraseRe(BANK_NAMES);

/** The usual spelling of a bank's name, however it was written; nothing for a bank that isn't listed. */
export function bankSpelling(written: string): string | undefined {
  const name = bare(written);
  return BANK_NAMES.find((bank) => bare(bank) === name);
}

/** The first bank that a text names, in its usual spelling. The folded text has the offsets of the text. */
export function bankOf(folded: string, text: string): string | undefined {
  const [match] = folded.matchAll(BANK_RE);
  if (!match) return undefined;
  return bankSpelling(match[0]) ?? text.slice(match.index, match.index + match[0].length);
}

function bare(name: string): string {
  return fold(name).replace(/[\s\-_.]/g, '');
}
