// An export of an explainer as its screens show it, and how it follows from what the service tells of the job. It never goes
// backwards, and it has ended only once the service has said so twice.
import type { ExportReading } from '#shared/service/explainers.ts';

export type ExportStage = 'idle' | 'starting' | 'queued' | 'running' | 'done' | 'failed' | 'cancelled';

export interface ExportView {
  stage: ExportStage;
  /** An end that was told of once. */
  pending: string | null;
  /** "frames", "encode", "saving", "done", or what else the service says. */
  phase: string | null;
  /** From 0 to 1. */
  fraction: number;
  startedAt: number | null;
  framesFrom: { at: number; done: number } | null;
  /** When the count of frames last grew. */
  framesNow: { at: number; done: number; total: number } | null;
  bytes: number | null;
  downloadUrl: string | null;
  savedPath: string | null;
  code: string | null;
}

export const IDLE: ExportView = {
  stage: 'idle',
  pending: null,
  phase: null,
  fraction: 0,
  startedAt: null,
  framesFrom: null,
  framesNow: null,
  bytes: null,
  downloadUrl: null,
  savedPath: null,
  code: null,
};

const ENDS: readonly string[] = ['done', 'failed', 'cancelled'];
const ERROR_KEYS = new Map([
  ['export_daily_cap', 'motionExport.errorDailyCap'],
  ['export_too_long', 'motionExport.errorTooLong'],
  ['export_unavailable', 'motionExport.errorUnavailable'],
  ['not_an_explainer', 'motionExport.errorNotExplainer'],
]);

export function isOver({ stage }: Pick<ExportView, 'stage'>): boolean {
  return ENDS.includes(stage);
}

/** All pictures are drawn. */
export function isFinishing({ phase }: Pick<ExportView, 'phase'>): boolean {
  return phase === 'encode' || phase === 'saving' || phase === 'done';
}

export function fractionOf({ state, phase, ...reading }: ExportReading): number {
  const [done, total] = [count(reading.done), count(reading.total)];
  if (state === 'done') return 1;
  if (phase === 'encode') return 0.93;
  if (phase === 'saving') return 0.97;
  return phase === 'frames' && total > 0 ? Math.min(0.9, 0.04 + (0.86 * done) / total) : 0.02;
}

/** With `immediate`, an end counts at once. */
export function reduceExport(
  view: ExportView,
  reading: ExportReading | null,
  { now = Date.now(), immediate = false }: { now?: number; immediate?: boolean } = {},
): ExportView {
  if (!reading) return view;
  const { state, phase } = reading;
  if (ENDS.includes(state)) {
    if (!immediate && view.pending !== state) return { ...view, pending: state };
    return {
      ...view,
      stage: state as ExportStage,
      pending: null,
      ...(state === 'done' && { fraction: 1, phase: 'done' }),
      bytes: reading.bytes ?? view.bytes,
      downloadUrl: reading.downloadUrl ?? view.downloadUrl,
      savedPath: reading.savedPath ?? view.savedPath,
      code: state === 'failed' ? reading.code || 'render_failed' : null,
    };
  }
  const [done, total] = [count(reading.done), count(reading.total)];
  const isDrawing = phase === 'frames' && total > 0;
  const hasGrown = isDrawing && (!view.framesNow || done > view.framesNow.done);
  return {
    ...view,
    ...(isDrawing && { framesFrom: view.framesFrom ?? { at: now, done } }),
    ...(hasGrown && { framesNow: { at: now, done, total } }),
    stage: state === 'queued' ? 'queued' : 'running',
    pending: null,
    phase: phase || view.phase,
    fraction: Math.max(view.fraction, fractionOf(reading)),
    startedAt: view.startedAt ?? now,
  };
}

/** In steps of 5; null as long as nobody can tell. */
export function secondsLeft(view: ExportView, now = Date.now()): number | null {
  const { stage, framesFrom, framesNow } = view;
  if (isFinishing(view) || stage !== 'running' || !framesFrom || !framesNow?.total) return null;
  const drawn = framesNow.done - framesFrom.done;
  const spent = (framesNow.at - framesFrom.at) / 1000;
  if (spent < 4 || drawn < Math.max(20, 0.03 * framesNow.total)) return null;
  const rate = drawn / spent;
  const since = Math.max(0, (now - framesNow.at) / 1000);
  const framesLeft = Math.max(0, framesNow.total - framesNow.done - rate * since);
  const finish = Math.min(20, 3 + (0.04 * framesNow.total) / rate);
  return Math.max(5, 5 * Math.round((framesLeft / rate + finish) / 5));
}

export function exportErrorKey(code: string | null): string {
  return ERROR_KEYS.get(code ?? '') ?? 'motionExport.errorGeneric';
}

/** Null for an address that is no finished export's. */
export function captionsUrl(downloadAddress: string, format = 'srt'): string | null {
  const [, job] = /^(.*\/motion\/exports\/[0-9a-f-]{8,})\/file$/i.exec(downloadAddress) ?? [];
  if (job) return `${job}/captions?format=${format}`;
  const [, base, query] = /^(.*\/motion\/exports\/)download\?(.+)$/i.exec(downloadAddress) ?? [];
  return base ? `${base}captions?${query}&format=${format}` : null;
}

function count(value: ExportReading['done']): number {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : 0;
}
