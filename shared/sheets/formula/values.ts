// What a formula works with. The booleans of the language are the texts "TRUE" and "FALSE"; an empty cell reads as the
// empty text.

export type GridValue = number | string | WrittenNumber;

/**
 * A text that is worth a number, too: "8:30", "2027-02-28", "0170 1234567". Whoever joins, cuts or shows texts has it as it is written, and
 * whoever reckons has the number.
 */
export class WrittenNumber {
  readonly text: string;
  /** Of days and times that of a workbook. */
  readonly number: number;
  /** A time of day, and a length of time, are hours; a day may have its time behind it. */
  readonly kind: 'amount' | 'day' | 'hours';
  /** The day in February, where nothing tells whether 1/2/2027 is that one or in January. */
  readonly other: number | undefined;

  constructor(text: string, number: number, kind: WrittenNumber['kind'] = 'amount', other?: number) {
    this.text = text;
    this.number = number;
    this.kind = kind;
    this.other = other;
  }

  get isMoment(): boolean {
    return this.kind !== 'amount';
  }

  /** For a result that would be another one with the other day: nobody would see that it was guessed. */
  get sureNumber(): number {
    if (this.other !== undefined) throw CalcError.of('#VALUE!');
    return this.number;
  }

  toString(): string {
    return this.text;
  }
}

/** Every code that a cell can show and a formula may name. */
export const GRID_ERRORS = ['#VALUE!', '#REF!', '#DIV/0!', '#N/A', '#NAME?', '#CYCLE!'] as const;
export type GridError = (typeof GRID_ERRORS)[number];

/** How the language of a table writes numbers. */
export interface GridLocale {
  decimal: ',' | '.';
  /** What parts thousands where it isn't the other one of the two signs: "1 200" in French. */
  group?: string;
  /** In India, only the last three digits stand together: 12,34,567. */
  hasLakhs?: boolean;
  /** 12,50 €, and not €12.50. */
  isSignBehind?: boolean;
  /** How it writes a day, as "dd.mm.yyyy"; English has the month's name. */
  day?: string;
  /** What comes first where it writes the year last. English is written in several countries, and says nothing. */
  dayOrder?: DayOrder;
  /** Where its months have other names than in English. */
  lang?: string;
}

/**
 * 1/2/2026 is in February where the day stands first, and in January where the month does. Where the year does, 26-03-31 is in 2026, and a year
 * of four digits that stands last says as much as a month that stands first.
 */
export type DayOrder = 'day' | 'month' | 'year';

/** An error stays where it stands in a range: it counts for whoever uses that cell. */
export type CellValue = GridValue | CalcError;

/** One evaluated argument. A scalar is a range of one value, without cells. */
export interface GridArg {
  /** Rows from top to bottom, within a row from left to right. */
  v: CellValue[];
  w: number;
  h: number;
  /** Where the values of a range stand. */
  cells?: GridRect;
}

/** The first and the last row and column, counted from 0. */
export interface GridRect {
  r0: number;
  c0: number;
  r1: number;
  c1: number;
}

export interface CellAddress {
  row: number;
  col: number;
}

/** Ends the evaluation of a formula; its code becomes the cell's result. */
export class CalcError extends Error {
  readonly code: GridError;

  constructor(code: GridError) {
    super(code);
    this.name = 'CalcError';
    this.code = code;
  }

  override toString(): string {
    return this.code;
  }

  /** The one error of a code. Thrown once for each cell of a long chain, it must not note a stack every time. */
  static of(code: GridError): CalcError {
    ONE_OF_EACH[code] ??= new CalcError(code);
    return ONE_OF_EACH[code];
  }
}

/**
 * Made at the first use: of an error that is made while a script starts, a browser whose developer tools watch reads all of that
 * script again. So it does while the program is measured.
 */
const ONE_OF_EACH: Partial<Record<GridError, CalcError>> = {};

/** Throws an error that stands there. */
export function used(value: CellValue): GridValue {
  if (value instanceof CalcError) throw value;
  return value;
}

export function isGridError(text: string): text is GridError {
  return text.charCodeAt(0) === 35 && (GRID_ERRORS as readonly string[]).includes(text);
}

export function truth(is: boolean): 'TRUE' | 'FALSE' {
  return is ? 'TRUE' : 'FALSE';
}
