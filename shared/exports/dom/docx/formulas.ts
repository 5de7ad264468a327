// The formulas of a page, in a line of words or on a line of their own with a number.
import type { DocxRun } from '../../docx-model.ts';
import type { Formula } from './element-tests.ts';
import { lookOf } from './runs.ts';
import type { Walk } from './walk.ts';

export function isDisplayed(element: Element): boolean {
  const kind = element.getAttribute('data-lx-equation');
  return kind ? kind === 'block' : !getComputedStyle(element).display.startsWith('inline') && isAlone(element);
}

/** In a flexible box, every formula is a block. */
function isAlone(element: Element): boolean {
  return element.getAttribute('display') === 'block' || getComputedStyle(element).display === 'block math';
}

export function formulaRun(element: Element, math: Formula): DocxRun {
  const { sizeHalfPt } = lookOf(element).run;
  return { text: '', math, ...(sizeHalfPt && { sizeHalfPt }) };
}

export function emitFormula(walk: Walk, element: Element, formula: Formula): void {
  const tag = tagged(element);
  const counted = walk.words.after.get(element)?.trim();
  const number = (tag?.number ?? counted)?.replace(/^\((.*)\)$/, '$1');
  const { lead, within } = walk;
  walk.lead = {};
  walk.out.push({
    kind: 'paragraph',
    runs: [],
    equation: { mathml: tag?.mathml ?? formula.mathml, ...(number && { number }) },
    ...within,
    ...lead,
  });
}

/** A formula whose author has written its number. It stands in a row with the formula, which is taken out of there. */
function tagged(element: Element): { number: string; mathml: string } | undefined {
  const tags = element.querySelectorAll('.tml-tag');
  const row = tags.length === 1 ? tags[0]!.closest('mtr') : null;
  const math = row?.closest('math');
  if (!row || !math || row.parentElement?.childElementCount !== 1) return undefined;
  const own = math.cloneNode(false) as Element;
  for (const cell of row.children) {
    if (!cell.contains(tags[0]!)) own.append(...[...cell.childNodes].map((node) => node.cloneNode(true)));
  }
  return { number: tags[0]!.textContent?.trim() ?? '', mathml: new XMLSerializer().serializeToString(own) };
}
