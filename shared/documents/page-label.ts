// The number of a page as it is written: 4, "iv" or "d".

export function docPageLabel(page: number, format?: string | null): string {
  // Zero would come out empty in both other formats, and a negative number would make repeat
  // throw.
  if (page < 1) return String(page);
  if (format === 'roman' && page <= 3999) return roman(page);
  return format === 'alpha' ? letters(page) : String(page);
}

/**
 * Must stay in falling order, since roman takes the largest value first. The entries for 900, 4
 * and their like give "iv" instead of "iiii".
 */
const NUMERALS: [value: number, numeral: string][] = [
  [1000, 'm'],
  [900, 'cm'],
  [500, 'd'],
  [400, 'cd'],
  [100, 'c'],
  [90, 'xc'],
  [50, 'l'],
  [40, 'xl'],
  [10, 'x'],
  [9, 'ix'],
  [5, 'v'],
  [4, 'iv'],
  [1, 'i'],
];

function roman(page: number): string {
  let rest = page;
  return NUMERALS.map(([value, numeral]) => {
    const times = Math.floor(rest / value);
    rest -= times * value;
    return numeral.repeat(times);
  }).join('');
}

/** "z" is followed by "aa". */
function letters(page: number): string {
  let text = '';
  // There is no letter for zero, hence the minus one: 27 gives "a", leaves 1 and gives "a" again.
  for (let rest = page; rest > 0; rest = Math.floor((rest - 1) / 26)) {
    text = String.fromCharCode(97 + ((rest - 1) % 26)) + text;
  }
  return text;
}
