// The shapes of what was asked before, with the kind of paper that was wanted. Reading an ask takes a millisecond or two: each
// is read once, a few at a time while nobody waits.

import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { type AskShape, shapeOf as plainShape } from './ask-shape.ts';

export interface FamilyShape extends AskShape {
  family: string | undefined;
}

type PastAsk = Pick<TeammateAsk, 'text' | 'createdAt'>;

/** Asks beyond it are too old to say who has something now. */
const MOST_ASKS = 400;
const COLD_MS = 12;

const shapes = new Map<string, FamilyShape>();

export function shapeOf(text: string, now: Date): FamilyShape {
  return { ...plainShape(text, now), family: parseRequestV2(text, { now }).family };
}

/** "Last year" is the one before it was asked. */
export function pastShape({ text, createdAt }: PastAsk): FamilyShape {
  let shape = shapes.get(text);
  if (!shape) {
    const askedAt = new Date(createdAt);
    shape = shapeOf(text, Number.isNaN(askedAt.getTime()) ? new Date() : askedAt);
    shapes.set(text, shape);
  }
  return shape;
}

/** The newest first. */
export function recentAsks<Ask extends PastAsk>(sent: readonly Ask[]): Ask[] {
  return sent.toSorted((a, b) => (a.createdAt < b.createdAt ? 1 : -1)).slice(0, MOST_ASKS);
}

/** Reads asks until the budget is used up. True when none is left. */
export function warmHistory(
  sent: readonly PastAsk[],
  budgetMs = COLD_MS,
  now: () => number = () => performance.now(),
): boolean {
  const began = now();
  for (const ask of recentAsks(sent)) {
    if (shapes.has(ask.text)) continue;
    if (now() - began > budgetMs) return false;
    pastShape(ask);
  }
  return true;
}
