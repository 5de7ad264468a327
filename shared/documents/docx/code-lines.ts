// Lines of code in a Word file: paragraphs whose words all stand in the letters of a typewriter.
import type { Element } from 'domhandler';
import { attr, childrenOf, first, nameOf, textOf, within } from './archive.ts';
import { isHidden } from './letter-looks.ts';
import {
  type DocxStyles,
  faceOf,
  headingLevel,
  inherited,
  isMonoFace,
  styleIsCode,
  styleOf,
} from './styles.ts';

export interface CodeContext {
  styles: DocxStyles;
  /** Its words stand in the letters of a typewriter, as a manuscript's do: that makes no code of them. */
  isTypescript?: boolean;
}

/** Whether most of it is written as on a typewriter, and in paragraphs, not in lines. */
export function isTypescript(body: Element, context: { styles: DocxStyles }): boolean {
  let [all, typed, longest] = [0, 0, 0];
  for (const paragraph of within(body, 'p')) {
    all += textOf(paragraph).length;
    const line = codeTextOf(paragraph, context);
    if (line === null || styleIsCode(context.styles, styleOf(paragraph))) continue;
    typed += line.length;
    longest = Math.max(longest, ...line.split('\n').map((part) => part.length));
  }
  return typed > all / 2 && longest > LONGEST_LINE;
}

/** Nobody writes longer lines of code, or hardly ever. */
const LONGEST_LINE = 200;

/** The text of a paragraph that is a line of code, or null. */
export function codeTextOf(
  paragraph: Element,
  { styles, isTypescript: isTyped = false }: CodeContext,
): string | null {
  const properties = first(paragraph, 'pPr');
  const style = styleOf(paragraph);
  if (headingLevel(styles, style) !== null || first(properties, 'numPr')) return null;
  let text = '';
  let isMono = !isTyped;
  for (const run of within(paragraph, 'r', ['del', 'moveFrom'])) {
    if (isHidden(first(run, 'rPr'), { styles, paragraphStyle: style })) continue;
    const own = childrenOf(run)
      .map((el) => {
        const name = nameOf(el);
        if (name === 't') return textOf(el);
        if (name === 'tab') return '\t';
        if (name === 'noBreakHyphen') return '-';
        return name === 'br' && attr(el, 'type') !== 'page' ? '\n' : '';
      })
      .join('');
    text += own;
    const face =
      faceOf(first(run, 'rPr'), styles.faces) ?? inherited(styles, style, 'font') ?? styles.defaults.font;
    if (own.trim() && !isMonoFace(face)) isMono = false;
  }
  if (!text.trim() || !(isMono || styleIsCode(styles, style))) return null;
  // Code has no place for these.
  const held = ['drawing', 'pict', 'footnoteReference', 'endnoteReference'];
  const holdsMore = held.some((one) => !within(paragraph, one).next().done);
  return holdsMore ? null : text.replaceAll('\r', '');
}
