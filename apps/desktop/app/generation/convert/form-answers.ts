// What somebody has written into a PDF file: the answers of a form, its ticks, and text that was put on top of the page. The file keeps
// them apart from its printed words. Here each stands behind the words before it on its line, or before the first ones, as boxes do.
import { oneLine } from '#shared/text/one-line.ts';
import type { PdfPiece } from './pdf-lines.ts';

/** As much of an annotation as is read; the reader gives it without a type. */
export interface PdfAnnotation {
  subtype?: string;
  /** Left, bottom, right and top. */
  rect?: number[];
  fieldType?: string;
  fieldValue?: unknown;
  options?: { exportValue?: string; displayValue?: string }[];
  checkBox?: boolean;
  radioButton?: boolean;
  exportValue?: string;
  buttonValue?: string;
  defaultAppearanceData?: { fontSize?: number };
  contentsObj?: { str?: string };
  password?: boolean;
  hidden?: boolean;
}

export function withAnswers(printed: readonly PdfPiece[], annotations: readonly PdfAnnotation[]): PdfPiece[] {
  const pieces = [...printed];
  for (const annotation of annotations) {
    const text = textOf(annotation);
    if (!text || annotation.hidden) continue;
    const { str, size, x, y, width } = placed(text, annotation);
    const isOnLine = (piece: PdfPiece) => Math.abs(placeOf(piece).y - y) <= Math.max(size, piece.height) / 2;
    const findLast = (isIt: (piece: PdfPiece) => boolean) =>
      pieces.findLastIndex((piece) => piece.str?.trim() && isIt(piece));
    const before = findLast((piece) => placeOf(piece).x <= x && isOnLine(piece));
    const first = before < 0 ? pieces.findIndex((piece) => piece.str?.trim() && isOnLine(piece)) : -1;
    const at = before >= 0 ? before : first >= 0 ? first - 1 : findLast((piece) => placeOf(piece).y > y);
    // The line ends behind the answer now.
    const endsLine = before >= 0 ? pieces[before]!.hasEOL : first < 0;
    if (before >= 0) pieces[before] = { ...pieces[before]!, hasEOL: false };
    const answer = { str, transform: [size, 0, 0, size, x, y], width, height: size, hasEOL: endsLine };
    pieces.splice(at + 1, 0, answer);
  }
  return pieces;
}

function textOf(annotation: PdfAnnotation): string {
  const { subtype, fieldType, fieldValue, checkBox, radioButton } = annotation;
  if (subtype === 'FreeText') return oneLine(annotation.contentsObj?.str ?? '');
  if (subtype !== 'Widget' || annotation.password) return '';
  if (fieldType === 'Btn') {
    if (!checkBox && !radioButton) return '';
    const isOn = fieldValue === (checkBox ? annotation.exportValue : annotation.buttonValue);
    return isOn && fieldValue !== 'Off' ? '☒' : '☐';
  }
  if (fieldType !== 'Tx' && fieldType !== 'Ch') return '';
  const chosen = [fieldValue].flat().filter((value) => typeof value === 'string');
  const shown = chosen.map(
    (value) => annotation.options?.find(({ exportValue }) => exportValue === value)?.displayValue ?? value,
  );
  return oneLine(shown.join(', '));
}

const USUAL_SIZE = 12;

function placed(str: string, { rect = [], defaultAppearanceData, subtype }: PdfAnnotation) {
  const [left = 0, bottom = 0, right = 0, top = 0] = rect;
  const height = top - bottom;
  const size = defaultAppearanceData?.fontSize || Math.min(USUAL_SIZE, Math.max(1, height * 0.7));
  // A field of several lines begins at its top.
  const middle = height > 2.5 * size && subtype === 'Widget' ? top - size : (top + bottom) / 2;
  return {
    str,
    size,
    x: left,
    y: middle - size * 0.35,
    width: Math.min(right - left, str.length * size * 0.5),
  };
}

function placeOf({ transform = [] }: PdfPiece): { x: number; y: number } {
  return { x: transform[4] ?? 0, y: transform[5] ?? 0 };
}
