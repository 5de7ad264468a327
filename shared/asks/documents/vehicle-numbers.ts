// Vehicle identification numbers. American ones carry a check digit; of the others a label must tell.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';

export interface VinFind {
  value: string;
  line: number;
  start: number;
  end: number;
}

/**
 * The lookahead asks for a digit somewhere in the 17 characters, so a run of capitals alone is no
 * candidate. I, O and Q are left out of the class.
 */
const VIN = /(?<![\p{L}\p{N}])(?=[A-Z]{0,16}\d)[A-HJ-NPR-Z0-9]{17}(?![\p{L}\p{N}])/gu;
const LABEL = phraseRe(
  [
    'vin',
    'vehicle identification number',
    'vehicle id no',
    'chassis number',
    'chassis no',
    'số khung',
    'número de bastidor',
    'numéro de châssis',
    'fahrgestellnummer',
    'fahrzeug-identifizierungsnummer',
  ],
  'u',
);
const WEIGHTS = [8, 7, 6, 5, 4, 3, 2, 10, 0, 9, 8, 7, 6, 5, 4, 3, 2];
/**
 * LETTERS and VALUES are read by the same index, and the dots keep them level: R is at 17 in both
 * and counts 9. Change them only together.
 */
const LETTERS = 'ABCDEFGH.JKLMN.P.R.STUVWXYZ';
const VALUES = '12345678.12345.7.9.23456789';

/** The vehicle numbers on the lines of a document, in their order. */
export function vinsOn(lines: readonly string[]): VinFind[] {
  return lines.flatMap((text, line) =>
    [...text.matchAll(VIN)]
      .filter(([value]) => isChecked(value) || isLabelled(lines, line))
      .map(({ 0: value, index }) => ({ value, line, start: index, end: index + value.length })),
  );
}

/**
 * A label counts on the number's own line, before or after it, or on the line above; the first
 * line has none above, hence the undefined test.
 */
function isLabelled(lines: readonly string[], line: number): boolean {
  return [lines[line - 1], lines[line]].some((text) => text !== undefined && LABEL.test(fold(text)));
}

/**
 * The ninth character must equal the weighted sum modulo 11, with X for 10. Its own weight is 0,
 * so it doesn't affect the sum. Seventeen 1s add up to 89, and 89 % 11 is 1, which matches.
 */
function isChecked(vin: string): boolean {
  const sum = [...vin].reduce((total, character, at) => total + digitValue(character) * WEIGHTS[at]!, 0) % 11;
  return vin[8] === (sum === 10 ? 'X' : String(sum));
}

function digitValue(character: string): number {
  return Number(/\d/.test(character) ? character : VALUES[LETTERS.indexOf(character)]);
}
