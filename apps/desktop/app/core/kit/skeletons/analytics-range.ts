// The span of days that the analytics page looks back over, remembered on this device.

/** A skeleton and the page that replaces it share this key, so that no entrance plays twice. */
export const ANALYTICS_HANDOFF = 'analytics-page';
export const RANGES = [7, 30, 90] as const;
export const DEFAULT_RANGE = 90;
export const RANGE_KEY = 'lx_analytics_range_v2';

export function readRange(): number {
  try {
    const stored = Number(localStorage.getItem(RANGE_KEY));
    return RANGES.find((range) => range === stored) ?? DEFAULT_RANGE;
  } catch {
    return DEFAULT_RANGE;
  }
}

export function keepRange(range: number): void {
  try {
    localStorage.setItem(RANGE_KEY, String(range));
  } catch {
    // It holds until the page is closed.
  }
}
