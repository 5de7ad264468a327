// A short text for how many there are: 999, 1.2k, 3M.

const UNITS: readonly [size: number, name: string][] = [
  [1e9, 'B'],
  [1e6, 'M'],
  [1e3, 'k'],
];

/** Cut, not rounded: nobody is told more than there is. */
export function formatCount(value: unknown): string {
  const count = typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0;
  const [size, name] = UNITS.find(([size]) => count >= size) ?? [1, ''];
  return name ? `${Math.floor(count / (size / 10)) / 10}${name}` : `${Math.floor(count)}`;
}
