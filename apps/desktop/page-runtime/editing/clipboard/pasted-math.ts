/**
 * Mathematics from web pages, chat answers and plain text, as equations of the page. It comes in two shapes: drawn by one of
 * the programs that draw formulas, or as TeX between delimiters.
 */

import { findTexSpans, onlyDisplaySpan } from '#shared/math/tex-spans.ts';
import { emptyEquation, equationNode } from './live-equation.ts';

/** Converts what it finds in place, and answers how many equations it made. */
export function equationsFromPaste(root: DocumentFragment | Element, doc: Document): number {
  return convertRendered(root, doc) + convertTexText(root, doc);
}

/** Null when the text holds no formula. */
export function texParagraphs(doc: Document, text: string): HTMLElement[] | null {
  const unified = text.replace(/\r\n?/g, '\n');
  const spans = findTexSpans(unified);
  if (!spans.length) return null;
  let joined = '';
  let from = 0;
  for (const { start, end } of spans) {
    joined += unified.slice(from, start) + unified.slice(start, end).replace(/\s*\n\s*/g, ' ');
    from = end;
  }
  const lines = (joined + unified.slice(from)).split('\n');
  if (lines.length > 1 && !lines.at(-1)) lines.pop();
  return lines.map((line) => {
    const whole = onlyDisplaySpan(line);
    if (whole) return equationNode(doc, whole.tex, true);
    const paragraph = doc.createElement('p');
    paragraph.append(...(line ? textWithEquations(doc, line) : [doc.createElement('br')]));
    return paragraph;
  });
}

/** In running text every formula stands in the line. */
export function textWithEquations(doc: Document, text: string, dollars = true): Node[] {
  const nodes: Node[] = [];
  let from = 0;
  for (const { start, end, tex } of findTexSpans(text, { dollars })) {
    if (start > from) nodes.push(doc.createTextNode(text.slice(from, start)));
    nodes.push(equationNode(doc, tex, false));
    from = end;
  }
  if (from < text.length || !nodes.length) nodes.push(doc.createTextNode(text.slice(from)));
  return nodes;
}

/** The source of a drawn formula, or empty text. */
export function texOfRendered(rendered: Element): string {
  const annotation = rendered.querySelector('annotation[encoding="application/x-tex"]')?.textContent?.trim();
  const math = mathOf(rendered);
  const tex =
    annotation ||
    math?.getAttribute('alttext') ||
    rendered.getAttribute('data-latex') ||
    rendered.getAttribute('data-tex') ||
    // Browsers copy only what is seen, and some wikis show a picture whose description is the source.
    rendered.querySelector('img[class*="mwe-math"]')?.getAttribute('alt') ||
    '';
  return withoutStyleGroup(tex.trim()).trim();
}

/** A formula that came without its source. */
export function wrapMathML(doc: Document, math: Element, display: boolean): HTMLElement {
  const equation = emptyEquation(doc, display);
  const copy = doc.importNode(math, true);
  if (display) copy.setAttribute('display', 'block');
  equation.append(copy);
  return equation;
}

const ALWAYS_DISPLAY = '.katex-display, .MathJax_Display';
const CONTAINERS = `${ALWAYS_DISPLAY}, .katex, mjx-container, .MathJax, .mwe-math-element`;
const NO_FORMULAS = 'pre, code, kbd, samp, script, style, textarea, math, [data-lx-equation]';

function convertRendered(root: DocumentFragment | Element, doc: Document): number {
  let made = 0;
  for (const rendered of root.querySelectorAll(`${CONTAINERS}, math`)) {
    if (!root.contains(rendered) || rendered.closest('[data-lx-equation]')) continue;
    const around = rendered.parentElement?.closest(CONTAINERS);
    if (around && root.contains(around)) continue;
    const display = isDisplay(rendered);
    const tex = texOfRendered(rendered);
    const math = mathOf(rendered);
    if (!tex && !math) continue;
    rendered.replaceWith(tex ? equationNode(doc, tex, display) : wrapMathML(doc, math!, display));
    made++;
  }
  return made;
}

function isDisplay(rendered: Element): boolean {
  return (
    rendered.matches(`${ALWAYS_DISPLAY}, [display="block"], [display="true"], [mode="display"]`) ||
    rendered.querySelector(
      'math[display="block"], .mwe-math-mathml-display, .mwe-math-fallback-image-display',
    ) !== null
  );
}

function mathOf(rendered: Element): Element | null {
  return rendered.localName === 'math' ? rendered : rendered.querySelector('math');
}

/** A group around all of a formula that only says how large it is drawn. */
function withoutStyleGroup(tex: string): string {
  const inside = /^\{\s*\\(?:displaystyle|textstyle)(?![A-Za-z])([\s\S]*)\}$/.exec(tex)?.[1];
  if (inside === undefined) return tex;
  let depth = 0;
  for (const [brace] of inside.replace(/\\[\s\S]/g, '').matchAll(/[{}]/g)) {
    depth += brace === '{' ? 1 : -1;
    if (depth < 0) return tex;
  }
  return inside;
}

function convertTexText(root: DocumentFragment | Element, doc: Document): number {
  const walker = (root.ownerDocument ?? doc).createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    if (/[$\\]/.test(text.data) && !text.parentElement?.closest(NO_FORMULAS)) texts.push(text);
  }
  let made = 0;
  for (const text of texts) {
    const whole = onlyDisplaySpan(text.data);
    const parent = text.parentElement;
    if (whole && parent?.matches('p, div') && parent.childNodes.length === 1) {
      parent.replaceWith(equationNode(doc, whole.tex, true));
      made++;
      continue;
    }
    const count = findTexSpans(text.data).length;
    if (count) text.replaceWith(...textWithEquations(doc, text.data));
    made += count;
  }
  return made;
}
