// One run of the tray as its row shows it: how it stands, in a few words, and how far it is.

import type { GenRun } from '#shared/service/generation.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { VIDEO_STAGES, type VideoStage } from '../runs/run-stages.ts';

export type TrayPhase = 'queued' | 'live' | 'parked' | 'done' | 'cancelled' | 'error';

export interface TrayRowView {
  phase: TrayPhase;
  tone: 'live' | 'waiting' | 'done' | 'cancelled' | 'error';
  glyph: 'folder' | 'video' | 'picture' | 'page';
  /** The service's own words, or the key of ours. */
  line: { text: string } | { key: string; parameters?: Record<string, number> };
  /** From 0 to 1; null when nobody can say. */
  progress: number | null;
  /** It is at work, and nobody can say how far. */
  sweeping: boolean;
  nothingToOpen: boolean;
}

/** Without counts, a stage that has begun is this far. */
const BEGUN = 0.15;
/** Only a finished video is whole. */
const MOST = 0.97;

const ENDS: Partial<Record<TrayPhase, [tone: TrayRowView['tone'], key: string]>> = {
  done: ['done', 'genTray.ready'],
  cancelled: ['cancelled', 'genTray.cancelled'],
  error: ['error', 'genTray.failed'],
};

/** `here`: the person is looking at what came of it. */
export function trayRowView(run: GenRun, here: boolean): TrayRowView {
  const phase = trayPhase(run);
  const progress = trayProgress(run);
  const isWaiting = phase === 'parked' || (phase === 'live' && run.awaiting !== undefined);
  const [tone, endKey] = ENDS[phase] ?? [isWaiting ? 'waiting' : 'live', 'genTray.parked'];
  return {
    phase,
    tone,
    glyph: glyphOf(run),
    progress,
    line: isGenerating(run) ? lineAtWork(run) : { key: here && ENDS[phase] ? 'genTray.hereNow' : endKey },
    sweeping: isGenerating(run) && progress === null && !isWaiting,
    nothingToOpen: phase === 'cancelled' && !run.openPath,
  };
}

export function trayPhase({ state, stopPhase, resumable, status }: GenRun): TrayPhase {
  if (state === 'done' || state === 'error') return state;
  if (state === 'cancelled')
    return stopPhase === 'awaiting_choice' && resumable !== false ? 'parked' : 'cancelled';
  return status === 'QUEUED' ? 'queued' : 'live';
}

export function isGenerating(run: GenRun): boolean {
  const phase = trayPhase(run);
  return phase === 'queued' || phase === 'live';
}

/** How much of a run that is at work is done, as far as anything tells it. */
export function trayProgress(run: GenRun): number | null {
  const { percent, outputType, progress, stepCount = 0, stepIndex = 0 } = run;
  if (!isGenerating(run)) return null;
  if (typeof percent === 'number' && percent > 0) return Math.min(1, percent / 100);
  if (outputType === 'video' && progress?.stage) {
    const at = VIDEO_STAGES.indexOf(progress.stage as VideoStage);
    const { done, total = 0 } = progress;
    const within = total > 0 && typeof done === 'number' ? Math.min(1, done / total) : BEGUN;
    return at === -1 ? null : Math.min(MOST, (at + within) / VIDEO_STAGES.length);
  }
  return stepCount > 0 && stepIndex > 0 ? Math.min(1, stepIndex / stepCount) : null;
}

function lineAtWork(run: GenRun): TrayRowView['line'] {
  if (trayPhase(run) === 'queued') return { key: 'genTray.queued' };
  const { awaiting, step = '', stepCount = 0, stepIndex = 0 } = run;
  if (awaiting) return { key: awaiting === 'design' ? 'genTray.parked' : 'genTray.draft' };
  const text = cleanStep(step);
  if (text) return { text };
  if (stepCount <= 0) return { key: 'genTray.working' };
  const parameters = { n: Math.min(stepCount, stepIndex + 1), total: stepCount };
  return { key: 'genTray.progressCount', parameters };
}

/** "**Writing**  the summary…" reads "Writing the summary". */
function cleanStep(step: string): string {
  return oneLine(step.replace(/[*`#]+/g, '')).replace(/\s*(?:\.{3}|…)$/, '');
}

function glyphOf({ outputType = '', isFolderRun }: GenRun): TrayRowView['glyph'] {
  if (outputType === 'video') return 'video';
  if (/^(?:image|picture)s?$/.test(outputType)) return 'picture';
  return isFolderRun ? 'folder' : 'page';
}
