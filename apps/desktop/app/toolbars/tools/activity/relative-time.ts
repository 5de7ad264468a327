// How long ago something was, in the person's language.

const STEPS: readonly [below: number, seconds: number, unit: Intl.RelativeTimeFormatUnit][] = [
  [60, 1, 'second'],
  [3600, 60, 'minute'],
  [86_400, 3600, 'hour'],
  [604_800, 86_400, 'day'],
  [Number.POSITIVE_INFINITY, 604_800, 'week'],
];

/** Without a formatter, the date. */
export function ago(iso: string, format: Intl.RelativeTimeFormat | null, now = Date.now()): string {
  const seconds = Math.round((Date.parse(iso) - now) / 1000);
  if (!format || Number.isNaN(seconds)) return iso.slice(0, 10);
  const [, length, unit] = STEPS.find(([below]) => Math.abs(seconds) < below)!;
  return format.format(Math.round(seconds / length), unit);
}
