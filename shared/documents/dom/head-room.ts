/** Stays free above and below what is higher than its margin: printers don't reach the paper's edge. */
const AIR_PX = 24;
/** Of a sheet: the rest is for its text. */
const MOST = 1 / 3;

/**
 * How high the margin has to be in which a header or footer stands: as high as it is, unless they don't fit into it. `long` turns
 * lengths in the window into those of the page.
 */
export function headRoom(
  head: Element | null,
  margin: number,
  sheetHeight: number,
  long = (length: number) => length,
): number {
  if (!head) return margin;
  const words = head.ownerDocument.createRange();
  words.selectNodeContents(head);
  const parts = [words, ...head.querySelectorAll('img, svg')].map((part) => part.getBoundingClientRect());
  const seen = parts.filter(({ height }) => height > 0);
  const height = long(Math.max(...seen.map(({ bottom }) => bottom)) - Math.min(...seen.map(({ top }) => top)));
  return height > margin
    ? Math.max(margin, Math.min(Math.ceil(height) + 2 * AIR_PX, sheetHeight * MOST))
    : margin;
}
