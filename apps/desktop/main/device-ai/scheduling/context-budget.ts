// Whether what a job wants to read fits its role and the engine's slot. In tokens.
import type { SessionRole } from '../sessions/session-types.ts';

export interface ContextBudget {
  /** A target only. */
  prefix: number;
  stable: number;
  /** The window and the task together. */
  windowTask: number;
  output: number;
  slot: number;
}

/**
 * What one job asks for, in tokens. `framing` is held against no limit of the role and counts only
 * in the total.
 */
export interface JobNeeds {
  prefix: number;
  stable: number;
  window: number;
  task: number;
  framing: number;
  maxTokens: number;
}

export type BudgetWarning = 'prefix_over_target' | 'max_tokens_clamped';
export type BudgetVerdict = { warnings: BudgetWarning[] } & (
  | { ok: true; maxTokens: number }
  | { ok: false; reason: 'stable' | 'window_task' | 'context' }
);

/**
 * No limit: nothing is greater than infinity, and `Math.min` with it gives the other value.
 */
const ANY = Number.POSITIVE_INFINITY;

/**
 * A `stable` of 0 means that the role may bring no stable text at all: a single token is refused.
 */
export const ROLE_BUDGETS: Readonly<Record<SessionRole, ContextBudget>> = {
  suggest: { prefix: 2500, stable: 4000, windowTask: 2500, output: 600, slot: ANY },
  classify: { prefix: 1500, stable: 0, windowTask: 5000, output: 700, slot: ANY },
  create: { prefix: 1500, stable: 2500, windowTask: 2500, output: 3000, slot: ANY },
  chat: { prefix: 3000, stable: 1000, windowTask: 9000, output: 2000, slot: ANY },
  edit: { prefix: 3000, stable: 0, windowTask: ANY, output: 4096, slot: ANY },
};

/**
 * A chat job with prefix 3200, stable 800, window 5000, task 1000, framing 100 and 3000 output
 * tokens gets both warnings, and its output is cut to 2000. The total is 12100, so a slot of 12288
 * takes it and one of 12000 refuses it with 'context'.
 */
export function checkBudget(budget: ContextBudget, needs: JobNeeds, slotSize: number): BudgetVerdict {
  const { prefix, stable, window, task, framing } = needs;
  const maxTokens = Math.min(needs.maxTokens, budget.output);
  const warnings: BudgetWarning[] = [];
  if (prefix > budget.prefix) warnings.push('prefix_over_target');
  if (maxTokens < needs.maxTokens) warnings.push('max_tokens_clamped');
  // The first limit that is passed names the reason. A refusal carries the warnings too, and an
  // exact fit is allowed.
  if (stable > budget.stable) return { ok: false, reason: 'stable', warnings };
  if (window + task > budget.windowTask) return { ok: false, reason: 'window_task', warnings };
  // Counts the output after the cut, so a job that asks for too much output may still fit.
  const all = prefix + stable + window + task + framing + maxTokens;
  if (all > Math.min(slotSize, budget.slot)) return { ok: false, reason: 'context', warnings };
  return { ok: true, maxTokens, warnings };
}
