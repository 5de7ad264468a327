/** Where a key leads in a grid of so many columns, read from the left or from the right. */
export function gridStep(current: number, key: string, columns: number, count: number, isRtl = false): number {
  if (count <= 0) return 0;
  const across = Math.max(1, Math.trunc(columns) || 1);
  const last = count - 1;
  const at = Math.max(0, Math.min(current, last));
  const back = isRtl ? 'ArrowRight' : 'ArrowLeft';
  const forward = isRtl ? 'ArrowLeft' : 'ArrowRight';
  const rowOf = (index: number) => Math.floor(index / across);
  switch (key) {
    case 'Home':
      return 0;
    case 'End':
      return last;
    case back:
      return Math.max(0, at - 1);
    case forward:
      return Math.min(last, at + 1);
    case 'ArrowUp':
      return at >= across ? at - across : at;
    case 'ArrowDown':
      // The last row may be shorter.
      return rowOf(at) === rowOf(last) ? at : Math.min(last, at + across);
    default:
      return at;
  }
}
