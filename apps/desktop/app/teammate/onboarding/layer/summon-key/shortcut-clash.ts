// The shortcut of the search belongs to somebody else on this computer, as its program reports it.
export interface ShortcutClash {
  accel: string;
  /** Another program, or the system itself. */
  by: 'app' | 'mac';
  /** Some that nobody uses. */
  free: string[];
}

export const OFFERED: readonly string[] = [
  'Alt+Space',
  'Control+Shift+Space',
  'Control+Shift+K',
  'Command+Shift+K',
  'Command+Shift+Space',
];

const MOST_CHARS = 60;
const MOST_FREE = 3;

export function readShortcutClash(report: unknown): ShortcutClash | null {
  const { accel, by, free } = Object(report) as Partial<Record<keyof ShortcutClash, unknown>>;
  if (typeof accel !== 'string' || !accel || accel.length > MOST_CHARS) return null;
  if (by !== 'app' && by !== 'mac') return null;
  const told: unknown[] = Array.isArray(free) ? free : [];
  const offered = told.filter((one): one is string => OFFERED.includes(one as string) && one !== accel);
  return { accel, by, free: [...new Set(offered.slice(0, MOST_FREE))] };
}
