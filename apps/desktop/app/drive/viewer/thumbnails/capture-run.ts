// Gives pages their thumbnails: a few at a time, one after the other, and only as long as nobody minds.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { inLocalWorkspaceView } from '../../../core/host/host.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { pause } from '../../../core/pause.ts';
import { ask } from '../../../core/service/ask.ts';
import { captureAndUploadThumbnail, lastCapture } from './capture-step.ts';
import { addOffscreenFrame, loadOffscreenPreview } from './offscreen-frame.ts';

export const BATCH_MAX_FILES = 12;
export const BATCH_GAP_MS = 100;
/** What a page's scripts get to finish their drawing before the second try. */
export const OFFSCREEN_RETRY_SETTLE_MS = 1200;

export type ScriptTrust = boolean | ((path: string) => boolean);

export interface Pacing {
  /** Each page waits until the window has nothing to do. */
  idle?: boolean;
  /** Asked before each page. */
  shouldStop?(): boolean;
}

export interface CaptureOptions extends Pacing {
  /** Also the pages that were captured since the app started. */
  force?: boolean;
  /** In place of the trusted workspaces. */
  allowScripts?: ScriptTrust;
}

export interface CaptureResult {
  attempted: number;
  captured: number;
  /** What a stop left out; absent when nothing was. */
  skipped?: string[];
}

/** Only the person's own scripts run beside the app. The shell keeps this in step with their workspaces. */
export const scriptTrustedWorkspaceSlugs = new Set<string>();

const batchInflight = new Set<string>();
const log = createLogger('thumbnails');

/** Takes the first `BATCH_MAX_FILES` pages of the list that need it. The workspace on this computer draws its own. */
export async function captureMissingThumbnails(
  paths: readonly unknown[],
  options: CaptureOptions = {},
): Promise<CaptureResult> {
  if (!globalThis.document?.body || inLocalWorkspaceView()) return { attempted: 0, captured: 0 };
  const { force = false, allowScripts } = options;
  const queue = [...new Set(paths)]
    .filter((path): path is string => typeof path === 'string' && isHtmlName(path))
    .filter((path) => !batchInflight.has(path) && (force || !lastCapture.has(path)))
    .slice(0, BATCH_MAX_FILES);
  if (queue.length === 0) return { attempted: 0, captured: 0 };

  const trusted = queue.filter((path) => isScriptTrustedPath(path, allowScripts));
  const untrusted = queue.filter((path) => !trusted.includes(path));
  const first = await runOffscreenBatch(trusted, true, force, options);
  const second = await runOffscreenBatch(untrusted, false, force, options);
  const counts = { attempted: first.attempted + second.attempted, captured: first.captured + second.captured };
  const skipped = [...first.skipped, ...second.skipped];
  const sizes = { queued: queue.length, trusted: trusted.length, untrusted: untrusted.length };
  log.debug('batch done', { ...counts, ...sizes, skipped: skipped.length });
  return skipped.length > 0 ? { ...counts, skipped } : counts;
}

export function isScriptTrustedPath(path: string, override?: ScriptTrust): boolean {
  if (typeof override === 'boolean') return override;
  if (override) return answerOf(() => override(path));
  return typeof path === 'string' && scriptTrustedWorkspaceSlugs.has(path.split('/')[0]!);
}

/** All of its pages pass through one frame. */
export async function runOffscreenBatch(
  paths: readonly string[],
  allowScripts: boolean,
  force: boolean,
  { idle, shouldStop }: Pacing = {},
): Promise<Required<CaptureResult>> {
  const result = { attempted: 0, captured: 0, skipped: [] as string[] };
  if (paths.length === 0 || !document.body) return result;
  if (answerOf(shouldStop)) return { ...result, skipped: [...paths] };
  const frame = addOffscreenFrame(allowScripts);
  try {
    for (const [index, path] of paths.entries()) {
      if (idle) await whenIdle();
      if (answerOf(shouldStop)) return { ...result, skipped: paths.slice(index) };
      // Another run has come to this page since this one was queued.
      if (batchInflight.has(path)) continue;
      batchInflight.add(path);
      try {
        const html = await fetchFileContent(path);
        if (html === null) continue;
        result.attempted++;
        await loadOffscreenPreview(frame, path, allowScripts);
        const capture = (): Promise<boolean> => captureAndUploadThumbnail(frame, path, html, force);
        const isStored =
          (await capture()) || (allowScripts && (await pause(OFFSCREEN_RETRY_SETTLE_MS).then(capture)));
        if (isStored) result.captured++;
      } catch (error) {
        log.warn('batch capture item failed', String(error).slice(0, 120));
      } finally {
        batchInflight.delete(path);
      }
      await pause(BATCH_GAP_MS);
    }
    return result;
  } finally {
    frame.remove();
  }
}

/** Null when the page can't be read. */
export async function fetchFileContent(path: string): Promise<string | null> {
  const options = { credentials: 'include', silent: true, noRetry: true } as const;
  const file = await ask('GET /files/*', { rest: path }, options).catch(() => null);
  return typeof file?.content === 'string' ? file.content : null;
}

/** A question that throws is answered with no. */
function answerOf(question: (() => boolean) | undefined): boolean {
  try {
    return Boolean(question?.());
  } catch {
    return false;
  }
}

function whenIdle(): Promise<unknown> {
  if (typeof requestIdleCallback !== 'function') return pause(BATCH_GAP_MS);
  return new Promise((resolve) => requestIdleCallback(resolve, { timeout: 5000 }));
}
