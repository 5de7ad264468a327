// Has the service lay copies of an explainer's film beside a page.
import type { ExplainerRun, PlacedFilm } from '#shared/service/explainers.ts';
import { ask } from '../../core/service/ask.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { type ExportView, IDLE } from '../export/export-view.ts';
import { followExport } from '../export/run-export.ts';
import { stopExport } from '../export/use-motion-export.ts';
import { speakFirst } from '../use-video-run.ts';
import type { PlacedVideo } from './payload.ts';

interface PrepareOptions {
  signal: AbortSignal;
  /** A job that was begun before. */
  resumeId?: string | null;
  onView(view: ExportView, jobId: string): void;
}

const ONCE = { noRetry: true, credentials: 'include' } as const;
const MAKING_POLL_MS = 2000;
const MOST_MISSES = 10;
/** The film is made of an explainer that has to be made itself: so much of the way is that. */
const MAKING_SHARE: Readonly<Record<string, number>> = {
  script: 0.1,
  diagrams: 0.25,
  narration: 0.4,
  assemble: 0.5,
};

/** Fails when there will be no film. */
export async function prepareVideo(
  about: { explainerPath: string; pagePath: string },
  { signal, resumeId, onView }: PrepareOptions,
): Promise<PlacedVideo> {
  let embed: PlacedFilm | undefined;
  const follow = async (id: string) => {
    const from: ExportView = { ...IDLE, stage: 'starting', startedAt: Date.now() };
    const view = await followExport(id, from, {
      isCancelled: () => signal.aborted,
      onView: (next) => onView(next, id),
      onReading: (reading) => {
        embed = reading.embed ?? embed;
      },
    });
    signal.throwIfAborted();
    return view.code;
  };
  // The service may have forgotten the job: it begins again.
  const forgotten = resumeId ? (await follow(resumeId)) === 'not_found' : true;
  if (!embed && forgotten) {
    await speakFirst(about.explainerPath);
    signal.throwIfAborted();
    const { id } = await ask('POST /motion/embeds/prepare', {}, { body: about, ...ONCE });
    // Whoever was to stop it before knew no job.
    if (signal.aborted) void stopExport(id);
    await follow(id);
  }
  if (!embed) throw new Error('no film was prepared');
  return { ...embed, explainerPath: about.explainerPath };
}

/** Waits for an explainer that is being made, and answers its path. Fails when it won't be there. */
export async function explainerMade(
  explainerId: string,
  signal: AbortSignal,
  onView: (view: ExportView) => void,
): Promise<string> {
  const path = await followJob<ExplainerRun, string | null>({
    everyMs: MAKING_POLL_MS,
    signal,
    ask: () => ask('GET /motion/explainers/:id', { id: explainerId }, { ...ONCE, silent: true }),
    hear({ status, stage, filePath }) {
      if (status === 'COMPLETED' && filePath) return filePath;
      if (status === 'FAILED' || status === 'CANCELLED') return null;
      onView({
        ...IDLE,
        stage: 'running',
        phase: stage ?? null,
        fraction: (MAKING_SHARE[stage ?? ''] ?? 0) / 2,
      });
      return undefined;
    },
    missed: (failure, { misses }) => (statusOf(failure) === 404 || misses >= MOST_MISSES ? null : undefined),
  });
  signal.throwIfAborted();
  if (!path) throw new Error('the explainer was not made');
  return path;
}
