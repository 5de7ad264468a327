// What is counted of a tip.
import { track } from '../../core/analytics/track.ts';
import type { TipPlace } from './catalogue.ts';
import type { TipKey } from './tip.ts';

export type TipVariant = 'anchored' | 'docked';

/**
 * Time is counted in steps of five seconds: 7000 ms gives 1, and everything from 45,000 ms on
 * gives 9.
 */
const DWELL_STEP_MS = 5000;

export interface TipEvent {
  action: string;
  tip: TipKey;
  place: TipPlace;
  variant: TipVariant;
  /** How it was done. */
  method?: string;
  dwellMs?: number;
  nth?: number;
}

export function reportTip(event: TipEvent): void {
  track('discovery_tip', { surface: 'app', properties: tipEventProps(event) });
}

/**
 * What is undefined is left out altogether, and so is an empty `method`. A dwell of 0 is kept, as
 * it is compared with undefined.
 */
export function tipEventProps({ action, tip, place, variant, method, dwellMs, nth }: TipEvent) {
  return {
    action,
    tip,
    place,
    variant,
    ...(method && { method }),
    ...(dwellMs !== undefined && { dwell: digit(Math.floor(dwellMs / DWELL_STEP_MS)) }),
    ...(nth !== undefined && { nth: digit(Math.round(nth)) }),
  };
}

/**
 * Keeps a count within 0 to 9, so each property has at most ten values.
 */
const digit = (value: number): number => Math.max(0, Math.min(value, 9));
