/**
 * An equation of the page: it keeps its TeX and shows the formula as MathML.
 *
 * The converter is a script of its own, fetched for the first formula. Until it is there an equation holds its source as
 * text, and whatever stands in the page that way is drawn as soon as it can be.
 */
import { EQUATION_PAGE_CSS } from '#shared/math/equation-css.ts';
import type { texToMathML } from '#shared/math/tex-to-mathml.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { onElementsAdded, whenParsed } from '../../core/hygiene/page-watch.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { besideTyping } from '../session/text-session.ts';

type Converter = typeof texToMathML;

export function installEquations(): void {
  whenParsed(() => takeCareOf(document.body));
  onElementsAdded(takeCareOf);
}

/** For tests, which have no built scripts: the converter, or one that is still on its way. */
export function convertTexWith(converter: Converter | Promise<Converter>): void {
  convert = converter instanceof Promise ? null : converter;
  fetching = Promise.resolve(converter);
}

export function equationNode(doc: Document, tex: string, display: boolean): HTMLElement {
  const equation = emptyEquation(doc, display);
  writeFormula(equation, tex);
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

/** Gives an equation another source. */
export function writeFormula(equation: Element, tex: string): void {
  equation.setAttribute('data-lx-tex', tex);
  equation.textContent = tex;
  if (convert) {
    draw(equation);
    return;
  }
  writtenHere.add(equation);
  drawWhenPossible();
}

/** Draws a formula in something that only shows it and is no part of the page. */
export function showFormula(el: Element, tex: string, display: boolean): void {
  el.textContent = tex;
  const draw = (converter: Converter) => (el.innerHTML = converter(tex, { display }));
  if (convert) draw(convert);
  else converterSoon().then(draw, () => {});
}

/** Pages that link the styles of documents or decks have the look of equations already. */
export function ensureLiveMathCss(doc: Document): void {
  const has =
    'style[data-lx-math-css], link[href*="/static/doc/doc-widget."], link[href*="/static/presentation/presentation-widget."]';
  if (doc === document && !doc.querySelector(has))
    chromeStyle('lx-live-math-css', 'math-css', EQUATION_PAGE_CSS);
}

const EQUATION = '[data-lx-equation="inline" i], [data-lx-equation="block" i]';

let convert: Converter | null = null;
let fetching: Promise<Converter> | null = null;
let waiting = false;
let failures = 0;

/** The shell holds these as their source, and hears of the formula once it is drawn. */
const writtenHere = new WeakSet<Element>();

/** Equations that came with the page, with an undo or from somebody else may be undrawn, or open for typing. */
function takeCareOf(root: Element): void {
  const equations = root.matches(EQUATION) ? [root] : [...root.querySelectorAll(EQUATION)];
  if (equations.length) ensureLiveMathCss(document);
  const open = equations.filter((equation) => !equation.hasAttribute('contenteditable'));
  for (const equation of open) equation.setAttribute('contenteditable', 'false');
  if (equations.some(isUndrawn)) drawWhenPossible();
}

function drawWhenPossible(): void {
  if (waiting) return;
  waiting = true;
  converterSoon().then(
    () => {
      waiting = false;
      drawUndrawn();
    },
    () => {
      waiting = false;
    },
  );
}

function converterSoon(): Promise<Converter> {
  fetching ??= fetchConverter();
  const fetched = fetching;
  return fetched.then(
    (converter) => (convert = converter),
    (error) => {
      if (fetching === fetched) {
        fetching = null;
        failures++;
        console.warn('[equations] the converter did not come:', String(error).slice(0, 120));
      }
      throw error;
    },
  );
}

/** The browser remembers an address that failed, so the next try has another. */
async function fetchConverter(): Promise<Converter> {
  const address = `${location.origin}/static/tex-converter.js${failures ? `?try=${failures}` : ''}`;
  return (await import(/* @vite-ignore */ address)).texToMathML;
}

/** Drawing is no edit of the person, and no undo step. */
function drawUndrawn(): void {
  const undrawn = [...document.querySelectorAll(EQUATION)].filter(isUndrawn);
  if (!undrawn.length) return;
  besideTyping(() => {
    for (const equation of undrawn) draw(equation);
    const own = undrawn.filter((equation) => writtenHere.delete(equation));
    for (const equation of own) emitOperation(buildElementReplaceOp(equation, ''));
    if (own.length) sendContentChanged('body', { elements: own });
  });
}

function draw(equation: Element): void {
  const tex = sourceOf(equation);
  equation.setAttribute('data-lx-tex', tex);
  equation.innerHTML = convert!(tex, { display: equation.matches('[data-lx-equation="block" i]') });
}

function isUndrawn(equation: Element): boolean {
  return !equation.firstElementChild && sourceOf(equation) !== '';
}

function sourceOf(equation: Element): string {
  return (equation.getAttribute('data-lx-tex') ?? equation.textContent).trim();
}
