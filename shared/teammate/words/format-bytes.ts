const UNITS = ['B', 'KB', 'MB', 'GB'] as const;

/** "1.5 KB", in the person's own digits; empty for what is no size. */
export function formatBytes(bytes: number, locale = 'en'): string {
  if (!Number.isFinite(bytes) || bytes < 0) return '';
  let [figure, unit] = [bytes, 0];
  while (figure >= 1024 && unit < UNITS.length - 1) {
    figure /= 1024;
    unit++;
  }
  const digits = unit === 0 || figure >= 100 ? 0 : 1;
  return `${formatFor(locale, digits).format(figure)} ${UNITS[unit]}`;
}

/** A thread shows many sizes, and a format takes longer to make than to use. */
const formats = new Map<string, Intl.NumberFormat>();

function formatFor(locale: string, maximumFractionDigits: number): Intl.NumberFormat {
  const name = `${locale} ${maximumFractionDigits}`;
  let format = formats.get(name);
  if (!format) formats.set(name, (format = new Intl.NumberFormat(locale, { maximumFractionDigits })));
  return format;
}
