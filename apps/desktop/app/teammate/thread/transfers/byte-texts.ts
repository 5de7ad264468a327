// "12.4 of 48 MB": both figures in the unit of the whole.

export interface BytesPair {
  done: string;
  total: string;
  unit: string;
}

const UNITS = ['B', 'KB', 'MB', 'GB'] as const;

/** Until the last byte is there, it never reads as complete. */
export function bytesPair(done: number, total: number, locale: string): BytesPair {
  // The unit comes from the whole: 48 MB is 50,331,648 bytes, which gives 2. A total of 0 counts
  // as 1 byte here, as its logarithm has no finite value.
  const at = Math.min(UNITS.length - 1, Math.max(0, Math.floor(Math.log(Math.max(1, total)) / Math.log(1024))));
  const scale = 1024 ** at;
  const whole = total / scale;
  const decimals = decimalsOf(at, whole);
  const steps = 10 ** decimals;
  const rounded = Math.round(whole * steps);
  // Rounded down; the tiny addition makes up for a product that lands just below a whole step.
  const reached = Math.floor((done / scale) * steps + 1e-9);
  // Of 48.04 MB, 48.02 would read as 48.0. It is held one step lower, at 47.9, until all is there.
  const shown = (done >= total ? rounded : Math.max(0, Math.min(reached, rounded - 1))) / steps;
  const unit = UNITS[at]!;
  try {
    const figure = (value: number, least: number) =>
      new Intl.NumberFormat(locale, { minimumFractionDigits: least, maximumFractionDigits: decimals }).format(
        value,
      );
    // "12.0 of 48": the moving figure keeps its decimals and so its width, the whole drops
    // needless zeros.
    return { done: figure(shown, decimals), total: figure(whole, 0), unit };
  } catch {
    // `Intl` throws on a locale it can't read.
    return { done: shown.toFixed(decimals), total: whole.toFixed(0), unit };
  }
}

function decimalsOf(unit: number, value: number): number {
  // Examples: 512 B, 140 MB, 48.5 MB, 5.25 GB.
  if (unit === 0 || value >= 100) return 0;
  return UNITS[unit] === 'GB' && value < 10 ? 2 : 1;
}
