/**
 * The breaks that end the columns of a section early. Each is a rule among the section's blocks:
 *
 *   <div data-lx-doc-columns="2"><p>one</p><hr data-lx-break="column"><p>two</p></div>
 */
import { BREAK_ATTR, COLUMNS_ATTR } from '#shared/documents/document-markup.ts';

/**
 * Puts breaks into a new section, so that its blocks fill the columns. Answers whether it could; if not, nothing changed.
 */
export function shapeNewColumns(
  section: HTMLElement,
  blocks: readonly HTMLElement[],
  count: number,
  heights: readonly number[],
  highest: number,
): boolean {
  if (count < 2 || !blocks.length) return false;
  if (blocks.length < count) {
    if (heights.reduce((sum, height) => sum + height, 0) > highest) return false;
    for (let column = blocks.length; column < count; column++) section.append(columnBreak(), emptyLine());
    for (const block of blocks.slice(0, -1)) block.after(columnBreak());
    return true;
  }
  const points = columnBreakPoints(heights, count, highest);
  for (const point of points) blocks[point]!.after(columnBreak());
  return points.length > 0;
}

/** Adds or removes columns that are made by breaks. Blocks without any flow into any number of columns. */
export function reshapeColumns(section: HTMLElement, count: number): void {
  if (!ownBreaks(section).length) return;
  while (ownBreaks(section).length < count - 1) section.append(columnBreak(), emptyLine());
  for (const last of ownBreaks(section).slice(Math.max(0, count - 1))) last.remove();
}

/** Removes the breaks, and the empty lines that only held empty columns. */
export function unshapeColumns(section: HTMLElement): void {
  for (const rule of ownBreaks(section)) {
    const next = rule.nextElementSibling;
    rule.remove();
    if (next && isEmptyLine(next) && section.children.length > 1) next.remove();
  }
}

/** A section has no more breaks than its columns need: a neighbour makes room for the one that was just put in. */
export function settleColumnBreak(rule: HTMLElement): void {
  const section = rule.parentElement;
  if (!section?.hasAttribute(COLUMNS_ATTR) || !rule.matches(BREAK)) return;
  const count = Number(section.getAttribute(COLUMNS_ATTR)) || 2;
  const breaks = ownBreaks(section);
  if (breaks.length <= count - 1) return;
  const at = breaks.indexOf(rule);
  (breaks[at + 1] ?? breaks[at - 1])?.remove();
}

/**
 * After which blocks a column ends, so that the highest column is as low as it can be. Empty when even then it would be
 * higher than allowed.
 */
export function columnBreakPoints(heights: readonly number[], count: number, highest: number): number[] {
  if (count < 2 || heights.length < count) return [];
  let low = Math.max(...heights);
  let high = heights.reduce((sum, height) => sum + height, 0);
  while (high - low > 0.5) {
    const middle = (low + high) / 2;
    if (columnsWithin(heights, middle) <= count) high = middle;
    else low = middle;
  }
  if (high > highest + 0.5) return [];
  const points: number[] = [];
  let filled = 0;
  heights.forEach((height, at) => {
    const missing = count - 1 - points.length;
    // Every column gets a block, also where fewer columns would do.
    const mustEnd = heights.length - at === missing;
    if (at > 0 && missing > 0 && (mustEnd || filled + height > high + 0.5)) {
      points.push(at - 1);
      filled = 0;
    }
    filled += height;
  });
  return points;
}

const BREAK = `hr[${BREAK_ATTR}="column"]`;

function columnsWithin(heights: readonly number[], highest: number): number {
  let columns = 1;
  let filled = 0;
  for (const height of heights) {
    if (filled + height > highest) {
      columns++;
      filled = 0;
    }
    filled += height;
  }
  return columns;
}

function ownBreaks(section: Element): Element[] {
  return [...section.children].filter((el) => el.matches(BREAK));
}

function columnBreak(): HTMLElement {
  const rule = document.createElement('hr');
  rule.setAttribute(BREAK_ATTR, 'column');
  return rule;
}

function emptyLine(): HTMLElement {
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  return line;
}

function isEmptyLine(el: Element): boolean {
  const holds = 'img, picture, svg, video, iframe, [data-lx-object]';
  return el.localName === 'p' && !el.textContent?.trim() && !el.querySelector(holds);
}
