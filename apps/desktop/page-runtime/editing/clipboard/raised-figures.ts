/** Raised figures in cells are written with signs of their own: a table that calculates would read 10 and a raised 6 as 106. */

/** "6" as "⁶". Null for what is more than figures. */
export function raisedFigures(words: string): string | null {
  return /^[-+]?\d+$/.test(words) ? words.replace(/./g, (sign) => RAISED['0123456789+-'.indexOf(sign)]!) : null;
}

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

const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻';
