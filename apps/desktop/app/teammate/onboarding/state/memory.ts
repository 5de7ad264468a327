// What is kept of the first run, so that it comes back where it was. Flags only ever become true.
import { CONTEXT_FLAGS, type ContextFlag, type OnboardingAnswer, type OnboardingContext } from './context.ts';
import { type RulesRequest, rulesRequest } from './rules-request.ts';
import { flagsAfter } from './steps.ts';

const MEMORY_FLAGS = [...CONTEXT_FLAGS, 'nudgeDone', 'keyTipDone', 'coldSeen'] as const;
type MemoryFlag = (typeof MEMORY_FLAGS)[number];

export interface OnboardingMemory extends Partial<Record<MemoryFlag, true>> {
  /** When the first run was over. */
  finishedAt?: number;
  /** When the person was first left to use the product. */
  firstUseAt?: number;
  searches?: number;
  /** Said, and not yet saved where rules are kept. */
  pendingRules?: RulesRequest;
}

const MOST_SEARCHES = 1_000_000;

/** Of whatever was stored. */
export function readMemory(stored: unknown): OnboardingMemory {
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {};
  const kept = stored as Partial<Record<keyof OnboardingMemory, unknown>>;
  const memory: OnboardingMemory = {};
  for (const flag of MEMORY_FLAGS) if (kept[flag] === true) memory[flag] = true;
  for (const time of ['finishedAt', 'firstUseAt'] as const) {
    const at = kept[time];
    if (typeof at === 'number' && Number.isFinite(at) && at > 0) memory[time] = at;
  }
  const { searches } = kept;
  if (Number.isInteger(searches) && (searches as number) >= 0) {
    memory.searches = Math.min(searches as number, MOST_SEARCHES);
  }
  const pending = readRules(kept.pendingRules);
  if (pending) memory.pendingRules = pending;
  return memory;
}

function readRules(stored: unknown): RulesRequest | null {
  const { topics, words } = Object(stored) as Partial<Record<keyof RulesRequest, unknown>>;
  const named = Array.isArray(topics) ? topics.filter((topic) => typeof topic === 'string') : [];
  return rulesRequest(named, typeof words === 'string' ? words : '');
}

export function withMemory(context: OnboardingContext, memory: OnboardingMemory): OnboardingContext {
  const merged = { ...context };
  for (const flag of CONTEXT_FLAGS) merged[flag] ||= memory[flag] === true;
  // Rules that still wait to be saved aren't asked for again.
  merged.rulesAnswered ||= memory.pendingRules !== undefined;
  return merged;
}

export function memoryAfter(memory: OnboardingMemory, given: OnboardingAnswer, now: number): OnboardingMemory {
  if (given.step === 'rules') return rulesMemory(memory, given);
  const flags = flagsAfter(given);
  const after = { ...memory };
  for (const flag of flags) after[flag] = true;
  if (flags.some((flag) => ENDS.includes(flag))) after.finishedAt ??= now;
  if (flags.includes('readySeen')) after.firstUseAt ??= now;
  return after;
}

const ENDS: readonly ContextFlag[] = ['finished', 'taught'];

/** What was said waits until it is saved; it is sent once. Without `rules`, `saved` is said of what has waited. */
export function rulesMemory(
  memory: OnboardingMemory,
  { rules, saved }: Pick<OnboardingAnswer, 'rules' | 'saved'>,
): OnboardingMemory {
  const { pendingRules, ...rest } = memory;
  const isSent = saved && rules === undefined;
  const waits = isSent ? null : (!saved && rules) || pendingRules;
  return { ...rest, rulesAnswered: true, ...(waits && { pendingRules: waits }) };
}
