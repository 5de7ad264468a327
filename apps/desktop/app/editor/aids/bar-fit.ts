// Whether a row of the editor's bar fits in its width at this moment.

/** Boxes end between pixels. */
const SLACK = 0.5;
/** These lay their children out by themselves. */
const ALWAYS_FITS = new Set(['none', 'contents', 'grid']);

interface Part {
  left: number;
  right: number;
  width: number;
  /** Not taken out of the row by its position. */
  inFlow: boolean;
}

export function rowOk(row: HTMLElement): boolean {
  const style = getComputedStyle(row);
  if (ALWAYS_FITS.has(style.display)) return true;
  const inner = row.clientWidth - Number.parseFloat(style.paddingLeft) - Number.parseFloat(style.paddingRight);
  const parts = [...row.children].flatMap((child): Part[] => {
    const { display, position } = getComputedStyle(child);
    if (display === 'none') return [];
    const { left, right, width } = child.getBoundingClientRect();
    return [{ left, right, width, inFlow: position !== 'absolute' && position !== 'fixed' }];
  });
  return rowFits(rowExtent(parts), inner);
}

/** From the first child's edge to the last one's. What has no width, or floats above the row, takes no room in it. */
export function rowExtent(parts: readonly Part[]): number {
  const there = parts.filter(({ inFlow, width }) => inFlow && width > 0);
  if (!there.length) return 0;
  return Math.max(...there.map(({ right }) => right)) - Math.min(...there.map(({ left }) => left));
}

export function rowFits(extent: number, inner: number): boolean {
  return extent <= inner + SLACK;
}
