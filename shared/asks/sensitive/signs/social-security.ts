// Social Security numbers of the United States.

import type { PaperText } from '../kinds/paper-text.ts';
import { ssnValid } from '../numbers/ssn.ts';
import { termRe } from '../term-patterns.ts';
import { isBefore, isNear } from './near.ts';

const SSN_NAME_RE = termRe('ssn|social security card|social security number|social security');
const SSN_DASHED_RE = /(?<!\d|\d-)(\d{3})-(\d{2})-(\d{4})(?!\d|-\d)/g;
const SSN_SPACED_RE = /(?<!\d|\d[ -])(\d{3}) (\d{2}) (\d{4})(?!\d| \d)/g;
const SSN_BARE_RE = /(?<![\p{L}\p{N}]|\d[.,-])(\d{9})(?![\p{L}\p{N}]|[.,-]\d)/gu;
export const SSN_LABEL = termRe(
  'ssn|ss no|ss #|social security|social security number|social sec|soc sec|taxpayer identification number|số an sinh xã hội',
);
/** Other numbers with the same shape. */
export const SSN_ANTI = termRe(
  'order|order no|part|part no|part number|item|model|serial|sku|case|case no|ticket|invoice|phone|tel|fax|tracking|ref|reference|catalog|policy|claim|po|lot|batch|isbn|account|acct|mã|số hóa đơn|đơn hàng',
);

export function hasSsn({ folded }: PaperText, name: string): boolean {
  if (SSN_NAME_RE.test(name)) return true;
  const isValid = ([, ...groups]: RegExpExecArray): boolean => ssnValid(groups.join(''));
  return (
    folded
      .matchAll(SSN_DASHED_RE)
      .some(
        (ssn) =>
          isValid(ssn) &&
          (isNear(folded, ssn, [80, 30], SSN_LABEL) ||
            !(isBefore(folded, ssn, 40, SSN_ANTI) || isGlued(folded, ssn.index))),
      ) ||
    folded.matchAll(SSN_SPACED_RE).some((ssn) => isValid(ssn) && isNear(folded, ssn, [60, 20], SSN_LABEL)) ||
    folded.matchAll(SSN_BARE_RE).some((ssn) => isValid(ssn) && isNear(folded, ssn, [40, 10], SSN_LABEL))
  );
}

/** The number is the end of some code: "A-219-09-7777". */
export function isGlued(text: string, at: number): boolean {
  return /\p{L}-?$/u.test(text.slice(Math.max(0, at - 2), at));
}
