// Values as a chart writes them, and the scale that they stand on.
import { CURRENCY_SIGNS } from '../../sheets/formats/format-display.ts';

/** Shortens thousands: 1234 is "1.2k", "$1.2k" as money, and "€1.2k" as "currency:EUR". Negative numbers stay whole. */
export function axisFormatter(format: string | null): (value: number) => string {
  if (format === 'percent') return (value) => `${Math.round(value * 100)}%`;
  const [kind, code = 'USD'] = format?.split(':') ?? [];
  if (kind === 'currency') {
    const sign = CURRENCY_SIGNS[code.toUpperCase()];
    return (value) => (sign ? `${sign}${thousands(value) ?? value}` : `${thousands(value) ?? value} ${code}`);
  }
  return (value) => thousands(value) ?? String(Math.round(value * 100) / 100);
}

/** For the grid lines of an axis: where 10,250 and 10,500 would both be "10k", they are written out. */
export function tickFormatter(format: string | null, ticks: readonly number[]): (tick: number) => string {
  const shown = axisFormatter(format);
  if (new Set(ticks.map(shown)).size === ticks.length) return shown;
  if (format === 'percent') return (tick) => `${Number((tick * 100).toPrecision(12))}%`;
  const [before, after] = shown(1).split('1');
  return (tick) => `${before}${tick}${after}`;
}

export interface Scale {
  low: number;
  high: number;
  /** Where grid lines stand. */
  ticks: number[];
}

/** A scale of round numbers. It begins at zero unless `fits` allows it to follow values that lie close together. */
export function scaleFor(values: readonly number[], fits = false): Scale {
  const [least, most] = values.reduce(
    ([low, high], value) => [Math.min(low, value), Math.max(high, value)],
    [values[0] ?? 0, values[0] ?? 0],
  );
  const isFlat = fits && least > 0 && most - least < most * 0.2 && most > least;
  const from = isFlat ? least : Math.min(0, least);
  const to = Math.max(isFlat ? most : 0, most);
  const step = roundStep((to - from || 1) / 4);
  const first = Math.floor(from / step + 1e-9);
  const last = Math.max(first + 1, Math.ceil(to / step - 1e-9));
  const ticks = Array.from({ length: last - first + 1 }, (_, at) =>
    Number(((first + at) * step).toPrecision(12)),
  );
  return { low: ticks[0]!, high: ticks.at(-1)!, ticks };
}

function thousands(value: number): string | null {
  if (value < 1000) return null;
  const shown = value / 1000;
  return `${value >= 10_000 ? Math.round(shown) : Math.round(shown * 10) / 10}k`;
}

/** 1, 2, 2.5 or 5 with as many zeros as it takes. */
function roundStep(rough: number): number {
  const power = 10 ** Math.floor(Math.log10(rough));
  return (STEPS.find((step) => step * power >= rough * 0.999) ?? 10) * power;
}

const STEPS = [1, 2, 2.5, 5];
