// How many of those who saw an ad came how far.
import type { FunnelRow } from '#shared/service/growth/corvane.ts';
import { count, pct } from './formats.ts';

export const STEPS = [
  { key: 'visited', label: 'Visited the page' },
  { key: 'started', label: 'Started' },
  { key: 'saved', label: 'Saved something' },
  { key: 'week2', label: 'Back in week two' },
] as const satisfies readonly { key: keyof FunnelRow; label: string }[];

export interface FunnelStepFigures {
  key: string;
  label: string;
  value: number;
  /** The bar's share, from 0 to 1. */
  width: number;
  /** Null for the first step, and where nobody came as far as the one before. */
  fromPrev: string | null;
  note?: string;
}

const LEAST_WIDTH = 0.015;

export function funnelSteps(row: FunnelRow): FunnelStepFigures[] {
  const figureOf = (key: keyof FunnelRow): number => (Number.isFinite(row[key]) ? row[key] : 0);
  const scale = Math.max(1, figureOf('visited'), figureOf('started'));
  return STEPS.map(({ key, label }, at) => {
    const value = figureOf(key);
    const isLate = key === 'week2';
    const before = isLate ? figureOf('week2Eligible') : figureOf(STEPS[at - 1]?.key ?? key);
    return {
      key,
      label,
      value,
      width: value > 0 ? Math.max(LEAST_WIDTH, value / scale) : 0,
      fromPrev: at === 0 ? null : pct(value, before),
      ...(isLate && { note: `of ${count(before)} old enough` }),
    };
  });
}
