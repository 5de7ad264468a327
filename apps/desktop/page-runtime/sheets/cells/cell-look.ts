/** The colours, borders and alignment of a sheet's cells. They go where the cells go; sizes and the places of frozen cells stay. */
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';

/** As the text of a style; empty for a cell that looks like all others. */
export function lookOf(cell: Element | null): string {
  return cell?.hasAttribute('style') ? stylesOf(cell, (name) => LOOK.test(name)) : '';
}

/** In place of the look that it had. */
export function giveLook(cell: HTMLTableCellElement, look: string): void {
  cell.style.cssText = `${stylesOf(cell, (name) => !LOOK.test(name))} ${look}`;
  dropEmptyStyle(cell);
}

const LOOK =
  /^(?:background|border|color$|font|line-height|text-(?:align|decoration|wrap)|vertical-align|white-space)/;

function stylesOf(cell: Element, isWanted: (name: string) => boolean): string {
  const { style } = document.createElement('td');
  style.cssText = cell.getAttribute('style') ?? '';
  for (const name of [...style]) if (!isWanted(name)) style.removeProperty(name);
  return style.cssText;
}
