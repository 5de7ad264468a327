// How long somebody has worked, in a few letters: "1h 5m", "3m 20s", "40s".

export function fmtDuration(milliseconds: number | null | undefined): string {
  if (!milliseconds || !Number.isFinite(milliseconds) || milliseconds < 0) return '—';
  const all = Math.round(milliseconds / 1000);
  const hours = Math.floor(all / 3600);
  const minutes = Math.floor(all / 60) % 60;
  if (hours > 0) return `${hours}h ${minutes}m`;
  return minutes > 0 ? `${minutes}m ${all % 60}s` : `${all}s`;
}
