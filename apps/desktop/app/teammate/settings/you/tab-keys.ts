// Where a key leads from one tab: around both ends, the way the tabs are read.

/** Null for a key that doesn't move. */
export function tabKeyTarget(key: string, at: number, count: number, rtl: boolean): number | null {
  if (count < 1) return null;
  const [forward, backward] = rtl ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft'];
  switch (key) {
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    case 'ArrowDown':
    case forward:
      return (at + 1) % count;
    case 'ArrowUp':
    case backward:
      return (at - 1 + count) % count;
    default:
      return null;
  }
}
