// How far the making of a video is: its stages, and the whole as a fraction that never runs ahead of the truth.
import type { GenRun } from '#shared/service/generation.ts';

export const VIDEO_STAGES = ['script', 'diagrams', 'narration', 'assemble'] as const;
export type VideoStage = (typeof VIDEO_STAGES)[number];

export interface RunStage {
  id: VideoStage;
  labelKey: string;
  state: 'done' | 'now' | 'next';
  /** Of the current stage, when it has several steps. */
  count?: { done: number; total: number };
}

export interface RunStages {
  stages: RunStage[];
  fraction: number;
  done: boolean;
}

/** Without counts, a stage that has begun is this far. */
const BEGUN = 0.15;
/** Only what is there is whole. */
const MOST = 0.97;

/** `narration` counts while the row doesn't say it; the fraction is never less than `prev`. */
export function runStages(
  row: Pick<GenRun, 'state' | 'narration' | 'progress'>,
  { narration, prev = 0 }: { narration?: boolean; prev?: number } = {},
): RunStages {
  const isNarrated = row.narration ?? narration ?? true;
  const order = VIDEO_STAGES.filter((id) => id !== 'narration' || isNarrated);
  const isDone = row.state === 'done';
  const { stage, done, total = 0 } = row.progress ?? {};
  const at = Math.max(0, order.indexOf(isDone ? 'assemble' : (stage as VideoStage)));
  const hasCounts = typeof done === 'number' && total > 0;
  const stages = order.map((id, place): RunStage => {
    const state = isDone || place < at ? 'done' : place === at ? 'now' : 'next';
    const count =
      state === 'now' && hasCounts && total > 1 ? { done: Math.min(done, total), total } : undefined;
    return { id, labelKey: STAGE_KEYS[id], state, ...(count && { count }) };
  });
  if (isDone) return { stages, fraction: 1, done: true };
  const within = hasCounts ? Math.min(1, done / total) : BEGUN;
  return { stages, fraction: Math.max(prev, Math.min(MOST, (at + within) / order.length)), done: false };
}

const STAGE_KEYS: Record<VideoStage, string> = {
  script: 'motion.stageScript',
  diagrams: 'motion.stagePictures',
  narration: 'motion.stageVoice',
  assemble: 'motion.stageFinish',
};

/** What the person reads for the error code of a video's run. */
export function errorKey(code: string | null | undefined): string {
  return ERROR_KEYS.get(code ?? '') ?? 'motion.errorGeneric';
}

const ERROR_KEYS = new Map([
  ['motion_busy', 'motion.errorBusy'],
  ['daily_limit', 'motion.errorDailyLimit'],
  ['narration_daily_cap', 'motion.errorDailyLimit'],
  ['motion_timeout', 'motion.errorSlow'],
  ['model_stalled', 'motion.errorSlow'],
  ['script_invalid', 'motion.errorScript'],
  ['script_empty', 'motion.errorScript'],
]);
