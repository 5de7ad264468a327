// What was typed into the form of a PDF, as lines like those of its text.
import { type PdfList, textsOfList } from '#shared/asks/blackout/form-lists.ts';
import type { PageLine, PdfBox } from '#shared/asks/blackout/page-lines.ts';

/** What the PDF reader tells about a field of a form, or a note on the page. */
export interface PdfAnnotation extends PdfList {
  rect?: readonly number[];
  contentsObj?: { str?: string };
  fieldName?: string;
  alternativeText?: string;
}

const LONGEST_LABEL = 80;
/** What goes beyond isn't looked at. */
export const LONGEST_VALUE = 200;

/** A value covers its whole field, for nothing tells where in it the characters stand. */
export function annotationLines(page: number, annotations: readonly PdfAnnotation[]): PageLine[] {
  return annotations.flatMap((annotation) => {
    const { rect, fieldName, alternativeText } = annotation;
    if (rect?.length !== 4 || !rect.every(Number.isFinite)) return [];
    const [left, bottom, right, top] = rect as [number, number, number, number];
    const values = textsIn(annotation)
      .map((text) => text.slice(0, LONGEST_VALUE))
      .filter((text) => /\d/.test(text));
    const label = (alternativeText || fieldName || '')
      .normalize('NFC')
      .replace(/[._[\]\d]+/g, ' ')
      .trim()
      .slice(0, LONGEST_LABEL);
    const head = label ? `${label}: ` : '';
    const box: PdfBox = {
      x0: Math.min(left, right),
      y0: Math.min(bottom, top),
      x1: Math.max(left, right),
      y1: Math.max(bottom, top),
    };
    return values.map((value) => ({
      text: head + value,
      page,
      boxes: [...head.split('').map(() => null), ...value.split('').map(() => box)],
    }));
  });
}

/** What stands in a field, or the words of a note. */
export function textsIn(annotation: PdfAnnotation): string[] {
  const { fieldValue, contentsObj } = annotation;
  const typed = typeof fieldValue === 'string' ? fieldValue : contentsObj?.str;
  return (textsOfList(annotation) ?? [typed ?? '']).map((text) => text.normalize('NFC'));
}
