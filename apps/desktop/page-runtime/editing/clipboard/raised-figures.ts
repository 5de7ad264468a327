/** Raised figures in cells are written with signs of their own: a table that calculates would read 10 and a raised 6 as 106. */
import { raisedFigures } from '#shared/text/raised-figures.ts';

/** A link to a note stays one. */
export function raiseFiguresInCells(root: ParentNode): void {
  for (const raised of root.querySelectorAll('td sup, th sup')) {
    const words = raisedFigures(raised.textContent.trim());
    if (!words || !/\d\s*$/.test(raised.previousSibling?.textContent ?? '')) continue;
    const link = raised.querySelector('a');
    if (link) link.textContent = words;
    raised.replaceWith(link ?? words);
  }
}
