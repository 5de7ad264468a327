const UNITS = ['B', 'KB', 'MB', 'GB'] as const;

/** "1.5 KB", in the person's own digits; empty for what is no size. */
export function formatBytes(bytes: number, locale = 'en'): string {
  if (!Number.isFinite(bytes) || bytes < 0) return '';
  let [figure, unit] = [bytes, 0];
  while (figure >= 1024 && unit < UNITS.length - 1) {
    figure /= 1024;
    unit++;
  }
  const maximumFractionDigits = unit === 0 || figure >= 100 ? 0 : 1;
  return `${new Intl.NumberFormat(locale, { maximumFractionDigits }).format(figure)} ${UNITS[unit]}`;
}
