// How clearly a phrase speaks of something on the slide.
import { numbersIn } from '../plan/mentions.ts';

/** The least at which it does. */
export const MATCH_MIN = 2;
/**
 * Labels with more content words than this get no bonus for being heard in one run.
 */
const RUN_MAX = 6;

/**
 * Gives 1 for each distinct word in common, 3 for each number and 4 when the short label is heard
 * whole and in order. "That lets 120 boats in." against "Boats 120" makes 2 + 3 + 0 = 5, since the
 * order differs. Without content words on either side it is 0.
 */
export function matchScore(phrase: string, label: string): number {
  const spoken = contentWords(phrase);
  const shown = contentWords(label);
  if (!spoken.length || !shown.length) return 0;
  const heard = new Set(spoken);
  // Spoken words count as numbers too, so a phrase with "twenty" matches a 20 on the slide.
  const numbers = new Set(spokenNumbers(phrase));
  const words = new Set(shown).intersection(heard).size;
  const figures = new Set(numbersIn(label).map(({ value }) => value)).intersection(numbers).size;
  return words + 3 * figures + (shown.length <= RUN_MAX && holdsRun(spoken, shown) ? 4 : 0);
}

/** Written in digits or as English words. */
export function spokenNumbers(phrase: string): number[] {
  const words = phrase.toLowerCase().match(/[a-z]+(?:-[a-z]+)?/g) ?? [];
  return [
    ...numbersIn(phrase).map(({ value }) => value),
    ...words.flatMap((word) => {
      // Halves are added up, so twenty-five is 20 + 5, and one unknown half drops the word. Words
      // apart by a blank stay apart: "a hundred and twenty" gives 100 and 20.
      const halves = word.split('-').map((half) => WORD_NUMBERS.get(half));
      return halves.every((half) => half !== undefined) ? halves.reduce((sum, half) => sum! + half!, 0)! : [];
    }),
  ];
}

/**
 * Keeps order and repeats, which holdsRun relies on. NFKC makes full-width and ordinary characters
 * compare equal.
 */
export function contentWords(text: string): string[] {
  return [...WORDS.segment(text.normalize('NFKC').toLowerCase())]
    .filter(({ isWordLike, segment }) => isWordLike && !STOP_WORDS.has(segment))
    .map(({ segment }) => segment);
}

/**
 * Finds words by language rules and not by blanks, which Japanese, for one, doesn't put between
 * words.
 */
const WORDS = new Intl.Segmenter(undefined, { granularity: 'word' });

/**
 * Past the end of the words the lookup is undefined, which equals no word, so a run that is cut
 * off fails.
 */
function holdsRun(words: readonly string[], run: readonly string[]): boolean {
  return words.some((_, start) => run.every((word, offset) => words[start + offset] === word));
}

/**
 * The position is the value: thirteen has to stand at 13.
 */
const UNITS = [
  ...[
    'zero',
    'one',
    'two',
    'three',
    'four',
    'five',
    'six',
    'seven',
    'eight',
    'nine',
    'ten',
    'eleven',
    'twelve',
  ],
  ...['thirteen', 'fourteen', 'fifteen', 'sixteen', 'seventeen', 'eighteen', 'nineteen'],
];
/**
 * Here the position is two behind the tens: twenty at 0 gives 20, ninety at 7 gives 90.
 */
const TENS = ['twenty', 'thirty', 'forty', 'fifty', 'sixty', 'seventy', 'eighty', 'ninety'];
const WORD_NUMBERS = new Map<string, number>([
  ...UNITS.map((word, value) => [word, value] as const),
  ...TENS.map((word, index) => [word, (index + 2) * 10] as const),
  ['hundred', 100],
  ['thousand', 1000],
]);

/** Of English, German, French, Spanish, Italian and Portuguese. */
const STOP_WORDS = new Set(
  `a an and are as at be been but by can do for from had has have he her his how i if in into is it its more most no not
  of on or our out so than that the their them then there these they this to up was we were what when which who will
  with you your aber als am an auch auf aus bei das dem den der des die ein eine einem einen einer es für hat ich im ist
  mit nach nicht nur oder sich sie sind so und uns von vor war wie wir wird zu zum zur au aux avec ce ces cette dans de
  du elle en est et eux il ils je la le les leur lui mais ne nous ou par pas plus pour que qui sa se ses son sont sur un
  une vous al como con del el ella ellos esta este lo los las más muy o para pero por se ser si sin su sus también un
  una y ya che chi ci col da dal dei del della delle di e è gli il io ma mi nel nella non per più quella questo si sono
  sua suo tra um uma ao aos as com da das do dos e ela ele em é foi isso mais mas na nas no nos os ou por são seu sua`
    .split(/\s+/)
    .filter(Boolean),
);
