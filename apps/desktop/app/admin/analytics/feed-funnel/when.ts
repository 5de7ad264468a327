const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

/** How long ago it was: "5m ago", "3d ago", and from a week on its date. What can't be read stays as it is. */
export function when(time: string, now = Date.now()): string {
  const age = now - Date.parse(time);
  if (!(age >= 0)) return time.slice(0, 16).replace('T', ' ');
  if (age < MINUTE_MS) return 'just now';
  if (age < HOUR_MS) return `${Math.floor(age / MINUTE_MS)}m ago`;
  if (age < DAY_MS) return `${Math.floor(age / HOUR_MS)}h ago`;
  if (age < 7 * DAY_MS) return `${Math.floor(age / DAY_MS)}d ago`;
  return time.slice(0, 10);
}
