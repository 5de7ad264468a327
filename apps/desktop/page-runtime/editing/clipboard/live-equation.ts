/**
 * An equation of the page: it keeps its TeX and shows the formula as MathML.
 *
 * The converter from TeX is a package of its own and is given at start. Without one a formula shows its source.
 */
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';

/** Answers the text of one `math` element. */
export type TexConverter = (tex: string, options: { display: boolean }) => string;

export function convertTexWith(converter: TexConverter): void {
  convert = converter;
}

export function canConvertTex(): boolean {
  return convert !== null;
}

export function equationNode(doc: Document, tex: string, display: boolean): HTMLElement {
  const equation = emptyEquation(doc, display);
  equation.setAttribute('data-lx-tex', tex);
  equation.innerHTML = texToMathML(tex, { display });
  return equation;
}

/** The element that holds an equation's MathML. */
export function emptyEquation(doc: Document, display: boolean): HTMLElement {
  ensureLiveMathCss(doc);
  const equation = doc.createElement(display ? 'div' : 'span');
  equation.setAttribute('data-lx-equation', display ? 'block' : 'inline');
  equation.setAttribute('contenteditable', 'false');
  if (display) equation.setAttribute('data-lx-equation-number', '');
  return equation;
}

/** Pages that link the styles of documents or decks have the look of equations already. */
function ensureLiveMathCss(doc: Document): void {
  const has =
    'style[data-lx-math-css], link[href*="/static/doc/doc-widget."], link[href*="/static/presentation/presentation-widget."]';
  if (doc === document && !doc.querySelector(has))
    chromeStyle('lx-live-math-css', 'math-css', EQUATION_PAGE_CSS);
}

const EQUATION_PAGE_CSS = `[data-lx-equation="block"] { display: block; margin: 1em 0; text-align: center; overflow-x: auto; }
[data-lx-equation] math { font-size: 1.08em; }`;

let convert: TexConverter | null = null;

function texToMathML(tex: string, { display }: { display: boolean }): string {
  const opening = `<math xmlns="http://www.w3.org/1998/Math/MathML"${display ? ' display="block"' : ''}>`;
  try {
    const converted = tex.trim() && convert?.(tex, { display });
    if (converted && /^<math[\s>]/.test(converted)) return converted;
  } catch {
    // The source says what is meant.
  }
  const text = new Text(tex);
  const holder = document.createElement('p');
  holder.append(text);
  return `${opening}${tex.trim() ? `<mtext>${holder.innerHTML}</mtext>` : '<mrow></mrow>'}</math>`;
}
