// A while after "Try it", when what was asked for is there: where it goes on from here.

import type { Guide } from '../../coach/guides.ts';
import { findAnchor } from '../../find-anchor.ts';
import type { TryItKind, TryItPlan } from './try-it.ts';

/** How the new deck is presented, and where the answers to the new form arrive. */
export type FollowUpKind = 'present' | 'responses';

export interface FollowUpHint {
  kind: FollowUpKind;
  /** In milliseconds since the epoch. */
  armedAt: number;
  /** What was asked for has been in the making. */
  sawGeneration: boolean;
}

/** Whoever has taken longer than that has gone on to something else. */
export const FOLLOW_UP_LASTS_MS = 30 * 60_000;

export function followUpFor(kind: TryItKind, { step }: TryItPlan): FollowUpKind | null {
  if (kind === 'present-slides' && step === 'create-slides') return 'present';
  return kind === 'collect-answers' && (step === 'ai-edit' || step === 'create') ? 'responses' : null;
}

export interface FollowUpFacts {
  now: number;
  generating: boolean;
  busy: boolean;
  presenting: boolean;
  guideActive: boolean;
  /** In the editor, or as its readers see it. */
  pageOpen: boolean;
}

export function followUpHintDue(hint: FollowUpHint, facts: FollowUpFacts): 'drop' | 'wait' | 'show' {
  const hasFoundIt = hint.kind === 'present' && hint.sawGeneration && facts.presenting;
  if (hasFoundIt || facts.now - hint.armedAt > FOLLOW_UP_LASTS_MS) return 'drop';
  const isQuiet = !facts.generating && !facts.busy && !facts.presenting && !facts.guideActive;
  return hint.sawGeneration && facts.pageOpen && isQuiet ? 'show' : 'wait';
}

/** The first whose control is on the screen. */
export function guideInSight(guides: readonly Guide[]): Guide | null {
  return guides.find(({ steps }) => steps[0] && findAnchor(steps[0].anchor)) ?? null;
}
