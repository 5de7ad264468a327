// Bands of scores as the columns of a histogram.
import { DEFAULT_PASS_PCT, scoreTone, type Tone } from './tones.ts';

export interface HistogramColumn {
  band: string;
  count: number;
  /** Of the highest column. */
  heightPct: number;
  /** Of all attempts. */
  sharePct: number;
  tone: Tone;
}

export function histogramPlan(bands: unknown, passPct = DEFAULT_PASS_PCT): HistogramColumn[] {
  const given = (Array.isArray(bands) ? bands : [])
    .filter((one) => typeof one?.band === 'string')
    .map(({ band, count }) => ({
      band: band as string,
      count: Number.isFinite(count) && count > 0 ? count : 0,
    }));
  const counts: number[] = given.map(({ count }) => count);
  const highest = counts.reduce((most, count) => Math.max(most, count), 0);
  const sum = counts.reduce((all, count) => all + count, 0);
  return given.map(({ band, count }) => ({
    band,
    count,
    heightPct: percentOf(count, highest),
    sharePct: percentOf(count, sum),
    tone: scoreTone(lowerEdge(band), passPct),
  }));
}

const LONGEST = 7;

export function bandLabel(band: string, max = LONGEST): string {
  const whole = band.trim();
  return whole.length <= max ? whole : (/\d+/.exec(whole)?.[0] ?? whole.slice(0, max));
}

function lowerEdge(band: string): number {
  return Number(/\d+(?:\.\d+)?/.exec(band)?.[0] ?? Number.NaN);
}

function percentOf(part: number, whole: number): number {
  return whole > 0 ? Math.round((part * 100) / whole) : 0;
}
