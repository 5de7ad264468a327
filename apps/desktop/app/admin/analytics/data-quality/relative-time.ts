import { shortAge } from '../../kit/numbers.ts';

/** "59s ago", "1m ago", "23h ago", "4d ago"; never ahead. A dash for what is no time. */
export function fmtRelative(iso: string | null | undefined, now = Date.now()): string {
  const time = Date.parse(iso ?? '');
  if (Number.isNaN(time)) return '—';
  return `${shortAge(Math.max(0, (now - time) / 1000))} ago`;
}
