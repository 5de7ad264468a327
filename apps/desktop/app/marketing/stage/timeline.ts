// When each step of a demo is on show. A typed text counts as many short phases, so that a view only ever draws a phase.
import { firstWhere } from '#shared/values/first-where.ts';
import type { StageDemo } from './steps.ts';

export const STAGE_TYPE = { charMs: 58, maxMs: 2800 } as const;
export const STAGE_PACE = 1.5;
const MOST_TYPING_PHASES = 45;

export interface StagePhase {
  /** Milliseconds from the start of the demo. */
  at: number;
  step: number;
  /** How many characters of the step's text are there. */
  typed: number;
}

export interface StageTimeline {
  phases: readonly StagePhase[];
  duration: number;
  /** When each chapter begins, by its number. */
  chapters: readonly number[];
}

export function stageTimeline({ steps }: StageDemo): StageTimeline {
  const phases: StagePhase[] = [];
  const chapters: number[] = [];
  let time = 0;
  for (const [step, { ms, cap, type }] of steps.entries()) {
    if (cap !== undefined) chapters[cap] = time;
    phases.push({ at: time, step, typed: 0 });
    const count = type ? [...type.text].length : 0;
    const each = Math.min(STAGE_TYPE.charMs, STAGE_TYPE.maxMs / Math.max(1, count));
    const every = Math.max(1, Math.ceil(count / MOST_TYPING_PHASES));
    for (let shown = every; shown < count + every; shown += every) {
      const typed = Math.min(count, shown);
      phases.push({ at: time + Math.round(typed * each), step, typed });
    }
    time += Math.round(count * each) + Math.round(ms * STAGE_PACE);
  }
  return { phases, duration: time, chapters };
}

/** The phase that is on show at that time. */
export function stagePhaseIndex({ phases }: StageTimeline, time: number): number {
  return Math.max(0, firstWhere(phases, ({ at }) => at > time) - 1);
}

/** The chapter that a phase belongs to. */
export function stageChapterAt({ steps }: StageDemo, { phases }: StageTimeline, phase: number): number {
  const step = phases[clamped(phase, phases.length)]?.step ?? 0;
  return steps.slice(0, step + 1).findLast(({ cap }) => cap !== undefined)?.cap ?? 0;
}

export function clamped(index: number, length: number): number {
  return Math.max(0, Math.min(index, length - 1));
}
