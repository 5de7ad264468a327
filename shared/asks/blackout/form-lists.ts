// What can be read in a list of a PDF's form, as the PDF reader tells of it.

export interface PdfList {
  /** The values of the chosen entries. They needn't be what is read. */
  fieldValue?: unknown;
  options?: readonly { exportValue: string; displayValue: string }[];
  /** It shows only what is chosen. */
  combo?: boolean;
}

/** Null for what is no list. */
export function textsOfList({ fieldValue, options = [], combo }: PdfList): string[] | null {
  if (!Array.isArray(fieldValue)) return null;
  const read = options.filter(({ exportValue }) => !combo || fieldValue.includes(exportValue));
  const texts: unknown[] = [...fieldValue, ...read.map(({ displayValue }) => displayValue)];
  return [...new Set(texts)].filter((text) => typeof text === 'string' && text !== '') as string[];
}
