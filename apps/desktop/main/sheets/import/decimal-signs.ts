// "1,250" is one and a quarter, or more than a thousand. One rule for a file that becomes a sheet and for one that Vyr is asked about:
// first what the other numbers tell, then what parts the fields, and last how the person writes numbers.
import { decimalSignOf } from '#shared/sheets/formula/numeric-text.ts';
import type { GridLocale } from '#shared/sheets/formula/values.ts';

export type DecimalSign = GridLocale['decimal'];

/** What the numbers of one column tell. */
export interface ColumnSigns {
  /** What surely stands before decimals there, as in "12,5", "0,500" and "1.250.000". */
  decimal: DecimalSign | null;
  /** What stands in "1,250", which can be read two ways. */
  doubtful: DecimalSign | null;
  /** "1,250" stands beside "950": nobody writes a zero behind the one number and none behind the other. */
  isUneven: boolean;
}

export interface NumberHabits {
  /** Between the fields of the file; null where there is none. */
  delimiter: string | null;
  /** In the person's language. */
  decimal: DecimalSign;
}

export interface FoundSign {
  /** Before the decimals of the column. */
  sign: DecimalSign;
  /** No number of the file has told it. */
  isAssumed: boolean;
}

/** For each of the columns of one file. */
export function decimalSigns(columns: readonly ColumnSigns[], habits: NumberHabits): FoundSign[] {
  const { delimiter, decimal } = habits;
  const own = columns.map((column) => {
    if (column.decimal || !column.doubtful || !column.isUneven) return column.decimal;
    // Where commas part the fields, only those who write 12,5 part thousands by points.
    if (column.doubtful === '.' && delimiter === ',' && decimal === '.') return null;
    return column.doubtful === ',' ? '.' : ',';
  });
  const inFile = moreOften(columns.map((column) => column.decimal)) ?? moreOften(own);
  return columns.map(({ doubtful }, at) => {
    const told = own[at] ?? inFile;
    if (told) return { sign: told, isAssumed: false };
    if (delimiter === ',') return { sign: '.', isAssumed: false };
    const sign = doubtful === ',' && delimiter === ';' ? ',' : decimal;
    return { sign, isAssumed: doubtful !== null };
  });
}

export function signsIn(texts: readonly string[]): ColumnSigns {
  let doubtful: DecimalSign | null = null;
  let long: DecimalSign | null = null;
  let [hasZero, hasWhole, hasDays] = [false, false, false];
  for (const text of texts) {
    const [, sign, last] = DOUBTFUL.exec(text) ?? [];
    if (sign) {
      doubtful ??= sign as DecimalSign;
      hasZero ||= last === '0';
    } else if (BELOW_1000.test(text)) hasWhole = true;
    else if (DAY_AND_MONTH.test(text)) hasDays = true;
    else long ??= (BEHIND_THOUSANDS.exec(text)?.[1] as DecimalSign | undefined) ?? null;
  }
  const decimal = hasDays ? null : (decimalSignOf(texts) ?? long);
  return { decimal, doubtful, isUneven: hasZero && hasWhole };
}

const DOUBTFUL = /^[^\d.,]{0,4}[1-9]\d{0,2}([.,])\d\d(\d)[^\d.,]{0,4}$/;
const BELOW_1000 = /^[^\d.,]{0,4}(?:0|[1-9]\d{0,2})[^\d.,]{0,4}$/;
/** "1250,125" and "1.250,125". */
const BEHIND_THOUSANDS =
  /^[^\d.,]{0,4}(?:\d{4,}|\d{1,3}(?:\.\d{3})+(?=,)|\d{1,3}(?:,\d{3})+(?=\.))([.,])\d{3}[^\d.,]{0,4}$/;
/** "05.03." is no number. */
const DAY_AND_MONTH = /^\s*0\d\.\d{1,2}\.?\s*$/;

function moreOften(signs: readonly (DecimalSign | null)[]): DecimalSign | null {
  const more = signs.reduce((sum, sign) => sum + Number(sign === ',') - Number(sign === '.'), 0);
  if (more === 0) return null;
  return more > 0 ? ',' : '.';
}
