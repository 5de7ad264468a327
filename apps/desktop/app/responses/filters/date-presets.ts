// The periods that answers can be narrowed to. They begin and end where the person is; weeks begin on Monday.

export const DATE_PRESETS = [
  ...(['all', 'this_week', 'last_week', 'this_month', 'last_month', 'this_quarter', 'last_quarter'] as const),
  ...(['this_half', 'last_half', 'this_year', 'last_year'] as const),
] as const;

/** Instants, as ISO texts in UTC. */
export interface PresetRange {
  from?: string;
  to?: string;
}

/** Nothing for "all", and for a name that isn't one. */
export function computePresetRange(preset: string, now = new Date()): PresetRange {
  const [which, unit] = preset.split('_');
  const begins = unit && Object.hasOwn(BEGINS, unit) ? BEGINS[unit] : undefined;
  if (!begins || (which !== 'this' && which !== 'last')) return {};
  if (which === 'this') return { from: begins(now, 0).toISOString(), to: now.toISOString() };
  const end = begins(now, 0);
  end.setMilliseconds(-1);
  return { from: begins(now, -1).toISOString(), to: end.toISOString() };
}

/** The first moment of a period, `away` periods from the one that `now` lies in. */
const BEGINS: Record<string, (now: Date, away: number) => Date> = {
  week: (now, away) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() - ((now.getDay() + 6) % 7) + 7 * away),
  month: (now, away) => months(now, 1, away),
  quarter: (now, away) => months(now, 3, away),
  half: (now, away) => months(now, 6, away),
  year: (now, away) => months(now, 12, away),
};

function months(now: Date, length: number, away: number): Date {
  return new Date(now.getFullYear(), (Math.floor(now.getMonth() / length) + away) * length, 1);
}
