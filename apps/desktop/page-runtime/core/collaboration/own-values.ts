/**
 * The person has put another value into a cell of a sheet, and so has somebody else. One of both stays: what is typed isn't put together
 * letter by letter with the result of a formula that it takes the place of.
 */
import { withValuesOfBoth } from '#shared/page/cell-values.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { CARET_MARK } from '../operations/inner-markup.ts';
import type { ChangedPlace } from './own-changes.ts';

type Texts = [base: string, local: string, remote: string];

/** What the element held, holds here and holds there, with the same value in all three wherever both have changed it. */
export function withOneValueEach({ el, counterpart }: ChangedPlace, texts: Texts): Texts {
  const isSheet = el.closest(SHEET) ?? el.querySelector(SHEET);
  if (!isSheet || texts[1] === texts[0]) return texts;
  if (!el.matches('td, th')) return withValuesOfBoth(...texts, unmarked);
  const formulas = [el, counterpart].map((cell) => cell.hasAttribute(GRID_ATTRS.formula));
  const tags = [formulas.includes(true), ...formulas].map(tagOf);
  const cells = texts.map((text, at) => `${tags[at]}${text}</td>`) as Texts;
  return withValuesOfBoth(...cells, unmarked).map((cell) =>
    cell.slice(cell.indexOf('>') + 1, -'</td>'.length),
  ) as Texts;
}

const SHEET = '[data-lx-sheet-tab]';

function tagOf(isFormula: boolean): string {
  return `<td ${ELEMENT_ID_ATTR}="cell"${isFormula ? ` ${GRID_ATTRS.formula}=""` : ''}>`;
}

function unmarked(words: string): string {
  return words.replaceAll(CARET_MARK, '');
}
