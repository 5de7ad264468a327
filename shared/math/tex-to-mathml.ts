/**
 * A formula written in TeX, as the MathML that pages show. It never fails: what can't be drawn is shown as it was written.
 *
 * The converter is large. Code that runs in a page loads this file when the first formula needs it.
 */
import temml from 'temml';
import { escapeHtml } from '../text/escape-html.ts';
import { siunitxToPu } from './si-units.ts';

/** Longer texts are no formulas. */
export const MAX_TEX = 8000;

/** The text of one `math` element. It carries its source, so that a formula copied alone keeps it. */
export function texToMathML(tex: string, { display = false } = {}): string {
  const math = (inside: string) => `<math ${NAMESPACE}${display ? ' display="block"' : ''}>${inside}</math>`;
  const source = (style = '') => math(`<mtext${style}>${escapeHtml(tex)}</mtext>`);
  if (!tex.trim()) return math('<mrow></mrow>');
  if (tex.length > MAX_TEX) return source();
  try {
    const drawn = temml.renderToString(siunitxToPu(withPercents(tex)), {
      displayMode: display,
      throwOnError: false,
      trust: false,
      annotate: true,
      // A formula may define macros, and they would reach the next one.
      macros: { ...MACROS },
      maxExpand: 2000,
    });
    if (!/^<math[\s>]/.test(drawn)) return source(' style="color:#b22222;"');
    return /^<math[^>]*\sxmlns=/.test(drawn) ? drawn : `<math ${NAMESPACE}${drawn.slice('<math'.length)}`;
  } catch {
    return source();
  }
}

/** A comment of TeX begins with "%". "50%" has none behind it. */
function withPercents(tex: string): string {
  return tex.replace(/(?<=\d\s?)%/g, '\\%');
}

/** An equation as it stands in a page. Only one on a line of its own can have a number. */
export function equationHtml(tex: string, { display = false, numbered = false } = {}): string {
  const [tag, kind] = display ? ['div', 'block'] : ['span', 'inline'];
  const number = display && numbered ? ' data-lx-equation-number' : '';
  const opening = `<${tag} data-lx-equation="${kind}" data-lx-tex="${escapeHtml(tex)}"${number}>`;
  return `${opening}${texToMathML(tex, { display })}</${tag}>`;
}

const NAMESPACE = 'xmlns="http://www.w3.org/1998/Math/MathML"';

/** What people write out of habit and the converter does not know. */
const MACROS: Readonly<Record<string, string>> = {
  '\\C': '\\mathbb{C}',
  '\\Q': '\\mathbb{Q}',
  '\\mathds': '\\mathbb',
  '\\mathbbm': '\\mathbb',
  '\\mbox': '\\text',
  '\\nicefrac': '{}^{#1}\\!/_{#2}',
  '\\celsius': '{}^\\circ\\mathrm{C}',
};
