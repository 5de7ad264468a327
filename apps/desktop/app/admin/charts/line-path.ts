/** The path of a line, one unit from place to place, in a box that is `height` high. What isn't a number leaves a gap. */
export function linePath(values: readonly (number | null | undefined)[], top: number, height: number): string {
  let isDrawing = false;
  return values
    .map((value, index) => {
      const isThere = typeof value === 'number' && Number.isFinite(value);
      const verb = isDrawing ? 'L' : 'M';
      // A sample between two gaps is a dot.
      const dot = isThere && !isDrawing ? 'h0.001' : '';
      isDrawing = isThere;
      if (!isThere) return '';
      const y = height - (Math.max(0, Math.min(value, top)) / top) * height;
      return `${verb}${index + 0.5} ${Number(y.toFixed(2))}${dot}`;
    })
    .join('');
}
