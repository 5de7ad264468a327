// Has an explainer made into a video by the service and follows the job to its end. Whoever stops following finds it again:
// the job's id is kept for a day.

import type { ExportReading } from '#shared/service/explainers.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { MOTION_EXPORT_KEY } from '../../core/session/kept-of-person.ts';
import { speakFirst } from '../use-video-run.ts';
import { type ExportView, IDLE, isOver, reduceExport } from './export-view.ts';

export interface ExportChoice {
  /** "landscape", "portrait" or "short". */
  shape: string;
  /** "on" or "off". */
  captions: string;
}

export interface FollowOptions {
  /** Asked before each reading. */
  isCancelled?(): boolean;
  onView?(view: ExportView, id: string | null): void;
  onReading?(reading: ExportReading): void;
  /** In tests, time passes faster. */
  pause?(ms: number): Promise<void>;
}

export interface ExportOptions extends FollowOptions {
  /** Follows this job instead of beginning one. */
  resumeId?: string;
}

export const EXPORT_POLL_MS = 1000;
const KEPT_MS = 24 * 60 * 60 * 1000;
const ONCE = { noRetry: true, credentials: 'include' } as const;

const log = createLogger('motion-export');

export async function runExport(
  filePath: string,
  shape: string,
  captions: string,
  options: ExportOptions = {},
): Promise<{ view: ExportView; id: string | null }> {
  const { onView, resumeId } = options;
  let view: ExportView = { ...IDLE, stage: 'starting', startedAt: Date.now() };
  onView?.(view, null);
  let id = resumeId;
  if (!id) {
    const answer = await start(filePath, { shape, captions });
    if (!('id' in answer)) {
      view = reduceExport(view, answer, { immediate: true });
      onView?.(view, null);
      return { view, id: null };
    }
    id = answer.id;
    keepExport(filePath, { id, shape, captions });
  }
  view = await followExport(id, view, options);
  if (isOver(view)) forgetExport(filePath, id);
  return { view, id };
}

/** Settles with a view that isn't over when it was called off. */
export async function followExport(
  id: string,
  from: ExportView,
  { isCancelled, onView, onReading, pause }: FollowOptions,
): Promise<ExportView> {
  let view = from;
  onView?.(view, id);
  await followJob({
    everyMs: EXPORT_POLL_MS,
    pause,
    // What was read when it was called off is still told.
    ask: async () => (isCancelled?.() ? 'cancelled' : await read(id)),
    hear(reading) {
      if (reading === 'cancelled') return true;
      if (reading) onReading?.(reading);
      view = reduceExport(view, reading);
      onView?.(view, id);
      return isOver(view) || undefined;
    },
  });
  return view;
}

/** What is left to follow of this explainer's exports. */
export function keptExport(filePath: string, now = Date.now()): (ExportChoice & { id: string }) | null {
  try {
    const { id, shape, captions, at } = JSON.parse(deviceStorage()?.getItem(keyOf(filePath)) ?? '{}');
    const isWhole = typeof id === 'string' && typeof shape === 'string' && typeof captions === 'string';
    return isWhole && now - at < KEPT_MS ? { id, shape, captions } : null;
  } catch {
    return null;
  }
}

/** Another run may have begun meanwhile: its record stays. */
export function forgetExport(filePath: string, id: string): void {
  if (keptExport(filePath)?.id === id) deviceStorage()?.removeItem(keyOf(filePath));
}

function keepExport(filePath: string, record: ExportChoice & { id: string }): void {
  try {
    deviceStorage()?.setItem(keyOf(filePath), JSON.stringify({ ...record, at: Date.now() }));
  } catch {
    // It is followed all the same, as long as its screen is open.
  }
}

async function start(filePath: string, choice: ExportChoice): Promise<{ id: string } | ExportReading> {
  await speakFirst(filePath);
  try {
    const answer = await ask('POST /motion/exports', {}, { body: { filePath, ...choice }, ...ONCE });
    if ('file' in answer) return { state: 'done', ...answer.file };
    return answer.id ? { id: answer.id } : { state: 'failed' };
  } catch (error) {
    return { state: 'failed', code: refusalCode(error) };
  }
}

/** Why the service begins no job. */
export function refusalCode(error: unknown): string {
  if (!(error instanceof ApiError)) return 'render_failed';
  const { code } = (error.data ?? {}) as { code?: unknown };
  if (typeof code === 'string' && code) return code;
  return error.status === 429
    ? 'export_daily_cap'
    : error.status === 503
      ? 'export_unavailable'
      : 'render_failed';
}

async function read(id: string): Promise<ExportReading | null> {
  try {
    return await ask('GET /motion/exports/:id', { id }, ONCE);
  } catch (error) {
    const status = statusOf(error);
    if (status === 404) return { state: 'failed', code: 'not_found' };
    log.warn('read failed — reading again', status);
    return null;
  }
}

const keyOf = (filePath: string) => MOTION_EXPORT_KEY + filePath;
