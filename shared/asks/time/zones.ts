// How far a named time zone is from UTC at an instant. Making a formatter is slow, so each zone keeps its own.

const MOST_ZONES = 32;
const ZONES = new Map<string, Intl.DateTimeFormat | undefined>();

/** The calendar of a time zone, or nothing when the platform doesn't know its name. */
export function zoneFormat(name: string): Intl.DateTimeFormat | undefined {
  if (ZONES.has(name)) return ZONES.get(name);
  let format: Intl.DateTimeFormat | undefined;
  try {
    format = new Intl.DateTimeFormat('en-US', {
      timeZone: name,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    });
  } catch {
    format = undefined;
  }
  if (ZONES.size > MOST_ZONES) ZONES.clear();
  ZONES.set(name, format);
  return format;
}

/** The zone's offset from UTC at an instant, in minutes; east is positive. */
export function zoneTzMin(instant: number, name: string): number | undefined {
  const format = zoneFormat(name);
  if (!format || !Number.isFinite(instant)) return undefined;
  const parts: Record<string, number> = {};
  for (const { type, value } of format.formatToParts(instant)) {
    if (type !== 'literal') parts[type] = Number(value);
  }
  const { year = NaN, month = NaN, day = NaN, hour = NaN, minute = NaN, second = NaN } = parts;
  const local = Date.UTC(year, month - 1, day, hour % 24, minute, second);
  const offset = Math.round((local - Math.floor(instant / 1000) * 1000) / 60_000);
  return Number.isFinite(offset) ? offset : undefined;
}
