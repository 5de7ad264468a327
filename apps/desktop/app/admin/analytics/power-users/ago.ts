const HOUR_MS = 3600_000;

/** In one unit: "just now", "5h ago", "3d ago", "2mo ago", "1y ago". A dash for none. */
export function ago(time: string | null | undefined, now = Date.now()): string {
  if (!time) return '—';
  const hours = Math.floor((now - Date.parse(time)) / HOUR_MS);
  const days = Math.floor(hours / 24);
  if (days <= 0) return hours <= 0 ? 'just now' : `${hours}h ago`;
  if (days < 30) return `${days}d ago`;
  return days < 365 ? `${Math.floor(days / 30)}mo ago` : `${Math.floor(days / 365)}y ago`;
}
