/** "59s", "1m 1s", "2h 5m": two units at most, and none that is 0 at the end. A dash for none. */
export function fmtSec(sec?: number | null): string {
  if (sec === null || sec === undefined) return '—';
  const seconds = Math.max(0, sec);
  if (seconds < 60) return `${seconds}s`;
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return inTwo(`${minutes}m`, seconds % 60, 's');
  return inTwo(`${Math.floor(minutes / 60)}h`, minutes % 60, 'm');
}

const inTwo = (first: string, rest: number, unit: string): string => (rest ? `${first} ${rest}${unit}` : first);
