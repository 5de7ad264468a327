/**
 * Draws the formulas of a page's markup: equations that hold nothing but their source, and TeX that stands in the text
 * between `\(` and `\)` or `\[` and `\]`. Everything else stays letter for letter.
 */
import { decodeHTML, decodeHTMLAttribute } from 'entities/decode';
import { escapeHtml, TYPED_BACKSLASH } from '../text/escape-html.ts';
import { findTexSpans } from './tex-spans.ts';
import { equationHtml, texToMathML } from './tex-to-mathml.ts';

/** `filled` counts the formulas that were drawn. */
export function fillEquations(html: string): { html: string; filled: number } {
  if (!/data-lx-equation|\\[([]/.test(html)) return { html, filled: 0 };
  let filled = 0;
  const withElements = html.replace(EMPTY_EQUATION_RE, (whole, tag?: string, attributes = '', content = '') => {
    const drawn = tag && drawnElement(tag, attributes, content);
    if (drawn) filled++;
    return drawn || whole;
  });

  let skipped = 0;
  const withTexts = withElements.replace(PIECE, (piece, closing?: string, tag?: string, text?: string) => {
    if (tag && NO_FORMULAS.test(tag) && !piece.endsWith('/>'))
      skipped = Math.max(0, skipped + (closing ? -1 : 1));
    if (skipped || !text?.includes('\\')) return piece;
    const drawn = drawnText(decodeHTML(text.replaceAll(TYPED_BACKSLASH, NO_LETTER)));
    filled += drawn.count;
    return drawn.count ? drawn.html : piece;
  });
  return { html: withTexts, filled };
}

const ATTRIBUTES = `[^"'<>]*(?:(?:"[^"]*"|'[^']*')[^"'<>]*)*`;

/** Comments, and elements in which nothing is markup: an equation put there would break a script or show as its tags. */
const NOT_MARKUP = [
  '<!--[^]*?(?:-->|$)',
  ...['script', 'style', 'textarea', 'title'].map((tag) => `<${tag}(?=[\\s>])[^]*?(?:</${tag}\\s*>|$)`),
].join('|');

/** An element with nothing but text in it: its name, its attributes and the text. */
const EMPTY_EQUATION_RE = new RegExp(`${NOT_MARKUP}|<(span|div|p)(\\s${ATTRIBUTES})>([^<]*)</\\1\\s*>`, 'gi');

/** A tag, with its slash and its name, or the text between two. */
const PIECE = new RegExp(
  `${NOT_MARKUP}|<(/?)([a-z][\\w:-]*)(?=[\\s/>])${ATTRIBUTES}>|([^<]+(?:<(?![a-z/!])[^<]*)*)`,
  'gi',
);

const NO_FORMULAS = /^(?:pre|code|math|kbd|samp|svg|select)$/i;

function drawnElement(tag: string, attributes: string, content: string): string | null {
  const kind = /\sdata-lx-equation\s*=\s*["']?(inline|block)/i.exec(attributes)?.[1];
  if (!kind) return null;
  const given = /\sdata-lx-tex\s*=\s*(["'])(.*?)\1/is.exec(attributes)?.[2];
  const tex = (given === undefined ? decodeHTML(content) : decodeHTMLAttribute(given)).trim();
  if (!tex) return null;
  const source = given === undefined ? ` data-lx-tex="${escapeHtml(tex)}"` : '';
  return `<${tag}${attributes}${source}>${texToMathML(tex, { display: kind.toLowerCase() === 'block' })}</${tag}>`;
}

/** Stands for a backslash that somebody has typed, and that begins and ends no formula. */
const NO_LETTER = '\0';

/** In running text every formula stands in the line. */
function drawnText(text: string): { html: string; count: number } {
  const spans = findTexSpans(text, { dollars: false });
  const words = (start: number, end?: number) =>
    escapeHtml(text.slice(start, end)).replaceAll(NO_LETTER, TYPED_BACKSLASH);
  let html = '';
  let from = 0;
  for (const { start, end, tex } of spans) {
    html += words(from, start) + equationHtml(tex.replaceAll(NO_LETTER, '\\'));
    from = end;
  }
  return { html: html + words(from), count: spans.length };
}
