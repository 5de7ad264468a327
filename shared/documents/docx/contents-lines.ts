// The contents of a Word file: paragraphs of styles of their own, which repeat its headings.
import type { Element } from 'domhandler';
import { textOf, within } from './archive.ts';
import { type DocxStyles, headingLevel, styleOf } from './styles.ts';

/** Whether the headings are all that the contents of the file list. */
export function contentsAreHeadings(body: Element, context: { styles: DocxStyles }): boolean {
  const lines = [...within(body, 'p')].filter((line) => textOf(line).trim());
  const entries = lines.filter((line) => isContentsLine(line, context));
  const headings = lines.filter((line) => headingLevel(context.styles, styleOf(line)) !== null);
  return entries.length > 0 && entries.length <= headings.length;
}

export function isContentsLine(paragraph: Element, { styles }: { styles: DocxStyles }): boolean {
  const style = styleOf(paragraph);
  return style !== undefined && /^toc ?[1-9]$/i.test(styles.styles.get(style)?.name ?? style);
}
