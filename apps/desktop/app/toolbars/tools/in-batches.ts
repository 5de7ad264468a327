// Cuts a list into the portions in which it is sent: no portion is larger than both limits allow, and an item that is too
// large for any goes alone.
export function inBatches<T>(
  items: readonly T[],
  sizeOf: (item: T) => number,
  maxSize: number,
  maxCount: number,
): T[][] {
  const batches: T[][] = [];
  let size = 0;
  for (const item of items) {
    const batch = batches.at(-1);
    if (!batch || size + sizeOf(item) > maxSize || batch.length >= maxCount) {
      batches.push([item]);
      size = 0;
    } else batch.push(item);
    size += sizeOf(item);
  }
  return batches;
}
