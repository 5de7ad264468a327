// Figures that count up on the screen: how they are read, and how they reach their target.

import { toBcp47 } from './locales.ts';

export interface Countable {
  prefix: string;
  value: number;
  /** How many digits follow the decimal point: 0, 1 or 2. */
  decimals: number;
  /** Written with thousands separators. */
  grouped: boolean;
  suffix: string;
}

export interface CountPlan {
  from: number;
  /** 0: show the target at once. */
  durationMs: number;
}

export const COUNT_UP_MS = 700;
export const COUNT_UPDATE_MS = 350;

const FIGURE = /^([$€£+]?)(\d{1,3}(?:,\d{3})+|\d+)(?:\.(\d{1,2}))?(%|s|ms|×)?$/;

/** With the locale's digits and grouping. */
export function formatNumber(value: number, locale: string): string {
  return value.toLocaleString(toBcp47(locale));
}

/** Reads a figure such as "$1,234.5" or "40%"; undefined for anything that is shown as it stands. */
export function parseCountable(figure: number | string): Countable | undefined {
  if (typeof figure === 'number') {
    if (!Number.isFinite(figure)) return undefined;
    const decimals = Number.isInteger(figure) ? 0 : Math.min(2, String(figure).split('.')[1]?.length ?? 0);
    return { prefix: '', value: figure, decimals, grouped: false, suffix: '' };
  }
  const [whole, prefix = '', digits = '', fraction = '', suffix = ''] = FIGURE.exec(figure.trim()) ?? [];
  const value = Number(`${digits.replaceAll(',', '')}.${fraction || 0}`);
  if (whole === undefined || !Number.isFinite(value)) return undefined;
  return { prefix, value, decimals: fraction.length, grouped: digits.includes(','), suffix };
}

/** A value written the way its figure was. */
export function formatCountable(figure: Countable, value: number): string {
  const number = figure.grouped
    ? value.toLocaleString('en', {
        minimumFractionDigits: figure.decimals,
        maximumFractionDigits: figure.decimals,
      })
    : value.toFixed(figure.decimals);
  return figure.prefix + number + figure.suffix;
}

export function countPlan(first: boolean, shown: number, target: number, reduced: boolean): CountPlan {
  if (reduced || !Number.isFinite(target)) return { from: target, durationMs: 0 };
  if (first) return { from: 0, durationMs: target === 0 ? 0 : COUNT_UP_MS };
  return shown === target ? { from: target, durationMs: 0 } : { from: shown, durationMs: COUNT_UPDATE_MS };
}
