// Formulas are written with the signs of their table's language: in a German one, =ROUND(B2*1,19;2). Many people have theirs from
// elsewhere, or write in a table that came out of a file: what could only be an error there is taken as it was meant.
import { replaceOutsideStrings } from './formula-text.ts';
import { parseNumericText, pointedThousands, withLatinDigits } from './numeric-text.ts';
import type { GridLocale } from './values.ts';

/** The formula as its table reads it. One that can be read as it stands comes back unchanged. */
export function inTableSigns(formula: string, { decimal }: GridLocale): string {
  if (!/[.,(]|[^\x20-\x7e]/.test(formula)) return formula;
  const pieces = (ASCII.test(formula) ? formula : withAsciiSigns(formula)).match(PIECE) ?? [];
  return (decimal === ',' ? withCommas(pieces) : withPoints(pieces)).join('') + openBrackets(pieces);
}

/** After =SUM(A1:A3, hardly anybody types the last bracket. */
function openBrackets(pieces: readonly string[]): string {
  let depth = 0;
  for (const piece of pieces) {
    depth += Number(piece === '(') - Number(piece === ')');
    // A bracket too many, or a text that doesn't end, is another mistake.
    if (depth < 0 || /^"[^"]*$/.test(piece)) return '';
  }
  return ')'.repeat(depth);
}

/** The same for a formula that surely has English signs, as those in the files of workbooks do. */
export function fromEnglish(formula: string, { decimal }: GridLocale): string {
  return decimal === ',' ? (formula.match(PIECE) ?? []).map(swapped).join('') : formula;
}

/** A text in quotes, a name, a number with its signs, or a single character. */
const PIECE = /"[^"]*"?|[a-z_$][\w.$]*|\d+(?:[.,]\d+)*|[^"]/gi;
const ASCII = /^[\x20-\x7e]*$/;

function withCommas(pieces: readonly string[]): string[] {
  // In =IF(A1>0, 1.5, 0), no comma can stand before decimals.
  const isEnglish =
    !pieces.includes(';') && pieces.some((piece) => piece === ',' || /^\d+[.,]\d+,/.test(piece));
  return pieces.map((piece) => {
    if (isEnglish) return swapped(piece);
    if (!/^\d.*\./.test(piece)) return piece;
    if (piece.includes(',')) return piece.replaceAll('.', '');
    return String(pointedThousands(piece) ?? piece.replace('.', ','));
  });
}

function swapped(piece: string): string {
  return /^[\d.,]/.test(piece) ? piece.replace(/[.,]/g, (sign) => (sign === ',' ? ';' : ',')) : piece;
}

function withPoints(pieces: readonly string[]): string[] {
  const hasSemicolons = pieces.includes(';');
  let depth = 0;
  return pieces.map((piece) => {
    depth += Number(piece === '(') - Number(piece === ')');
    if (!/^\d.*,/.test(piece)) return piece;
    if (hasSemicolons) return piece.replaceAll('.', '').replace(',', '.');
    // Outside of brackets, a comma parts nothing.
    return depth === 0 ? String(parseNumericText(piece) ?? piece) : piece;
  });
}

/** As they are typed on Arabic, Indian, Chinese and Japanese keyboards. */
function withAsciiSigns(formula: string): string {
  return replaceOutsideStrings(formula, (stretch) =>
    withLatinDigits(
      stretch
        .replace(/[\uff01-\uff5e]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
        .replaceAll('؛', ';')
        .replaceAll('،', ','),
    ),
  );
}
