// Has an explainer made and follows it to its end. It is made at the service: whoever leaves finds it in the tray.

import { parentOf } from '#shared/files/drive-path.ts';
import type { ExplainerAnswers, ExplainerOrder } from '#shared/service/explainers.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { watchStop } from '../../../ai-partner/element-edit/watch-stop.ts';
import { ApiError } from '../../../core/service/api-client.ts';
import { ask } from '../../../core/service/ask.ts';
import { createStore } from '../../../core/store.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { recallStreamRequest } from '../../../create/composer/request-recall.ts';
import { kindDestination, videoTitle } from '../../../create/doors/kind-destination.ts';
import { followListed } from '../../../create/runs/read-runs.ts';
import { errorKey, runStages } from '../../../create/runs/run-stages.ts';
import { isGenerating } from '../../../create/tray/row-view.ts';
import type { VideoRun } from '../../../motion/stream-cards.tsx';
import type { RunEnd } from '../../ai-runs/run-end.ts';
import { clearStatus } from '../../ai-runs/run-status.ts';
import { showWorking } from '../../ai-runs/run-steps.ts';
import { tellFinished } from '../../ai-runs/tell-finished.ts';
import { pathLater } from '../../files/path-moves.ts';
import { refreshTreeForPath } from '../../files/tree/folder-tree.ts';
import { createSessionId } from '../create-session.ts';
import { chatBuild } from '../flow/chat-host.ts';
import { createFlow, setFlow } from '../flow/flow-state.ts';
import { leaveToTray, openNow } from '../result-landing.ts';
import { giveBackRequest } from './run-request.ts';
import { watchRun } from './watched-run.ts';

export interface AskedVideo {
  request: string;
  folderPath: string;
  /** The name that the person has given it, and the one that was proposed. */
  name?: string;
  projectName?: string;
  answers?: ExplainerAnswers;
  materialIds?: readonly string[];
}

export interface ShownVideo extends VideoRun {
  /** As the service last told of it. */
  row: GenRun | null;
  stopping: boolean;
}

/** The explainer on the generation stream. */
export const shownVideo = createStore<ShownVideo | null>(null);

const ORDER_PREFIX = 'lx_explainer_order:';
/** Time to see that it is there, and to choose something else. */
const LANDING_MS = 2500;

/** True when it is there. */
export function runVideoOnStream(asked: AskedVideo): Promise<boolean> {
  const { request, answers, materialIds } = asked;
  return follow(asked, async (folderPath, title) => {
    const lang = document.documentElement.lang || undefined;
    const order: ExplainerOrder = { request, folderPath, title, answers, materialIds, lang };
    order.createSessionId = createSessionId.get() ?? undefined;
    const given = { body: order, noRetry: true, credentials: 'include' } as const;
    const { id } = await ask('POST /motion/explainers', {}, given);
    rememberOrder(id, order);
    return id;
  });
}

/** One that is being made already: after a reload, or from the tray. */
export async function followVideo(run: GenRun): Promise<void> {
  const request = run.originalPrompt || run.title || '';
  const madeIn = run.folderPath ?? parentOf(run.filePath ?? '');
  let isFirst = true;
  await follow({ request, folderPath: madeIn }, async (folderPath) => {
    if (isFirst) {
      isFirst = false;
      return run.id;
    }
    const order: ExplainerOrder = { ...recallOrder(run.id), request, folderPath };
    const { id } = await ask('POST /motion/explainers', {}, { body: order, noRetry: true });
    rememberOrder(id, order);
    return id;
  });
}

/** What was answered about it, such as its voice, is wanted for another try, too. It lasts as long as the tab. */
function rememberOrder(id: string, { title, answers, materialIds, lang }: ExplainerOrder): void {
  try {
    sessionStorage.setItem(ORDER_PREFIX + id, JSON.stringify({ title, answers, materialIds, lang }));
  } catch {
    // Another try is made of the request alone.
  }
}

function recallOrder(id: string): Pick<ExplainerOrder, 'title' | 'answers' | 'materialIds' | 'lang'> {
  try {
    return JSON.parse(sessionStorage.getItem(ORDER_PREFIX + id) ?? '{}');
  } catch {
    return {};
  }
}

/** Also before the service has begun: the job ends as soon as there is one. */
export function stopVideo(): void {
  const video = shownVideo.get();
  if (!video || video.stopping) return;
  shownVideo.set({ ...video, stopping: true });
  if (video.jobId) cancel(video.jobId);
}

function cancel(id: string): void {
  const given = { body: {}, noRetry: true };
  ask('POST /motion/explainers/:id/cancel', { id }, given).catch(() => change({ stopping: false }));
}

/** The folder may have another name by the next try. */
async function follow(
  asked: AskedVideo,
  begin: (folderPath: string, title?: string) => Promise<string>,
): Promise<boolean> {
  const { request, folderPath, name, projectName, answers, materialIds } = asked;
  const workspaceRoot = activeWorkspace.get()?.slug ?? null;
  const chatHosted = chatBuild.get() !== null;
  const dest = kindDestination({ kind: 'video', chatHosted, folderEdit: folderPath, workspaceRoot });
  const title = videoTitle({ pageTitle: name, projectName, dest, workspaceRoot });
  const folderNow = pathLater(folderPath);
  const reword = () =>
    giveBackRequest({ folderPath: folderNow(), visualFormat: 'video' }, request, materialIds);
  const outcome = await watchRun(
    { prompt: request, folder: folderPath, kind: 'video', materialIds },
    { isEdit: false, reword },
    async () => {
      const narration = answers?.voice !== 'none';
      const startedAt = Date.now();
      const nothing = { jobId: null, row: null, refused: null, stopping: false };
      shownVideo.set({ request, title, narration, startedAt, ...nothing });
      setFlow({ videoRun: landing(dest?.kind === 'chat') });
      showWorking(t('motion.making'));
      const stop = watchStop();
      stop.onStop(stopVideo);
      try {
        const jobId = await begin(folderNow(), title ?? undefined);
        change({ jobId });
        if (shownVideo.get()?.stopping) cancel(jobId);
        return await followToEnd(jobId);
      } catch (error) {
        clearStatus();
        const refused = error instanceof ApiError ? codeOf(error) : 'unreachable';
        change({ refused });
        return { outcome: 'failed', openPath: null, message: t(errorKey(refused)) };
      } finally {
        stop.dispose();
      }
    },
  );
  return outcome === 'done';
}

/** Null when the person has left the stream. */
async function followToEnd(jobId: string): Promise<RunEnd | null> {
  const end = await followListed(jobId, {
    isWanted: () => createFlow.get().run !== null,
    hear(row) {
      change({ row });
      if (!isGenerating(row)) return endOf(row);
      showWorking(t('motion.making'), Math.round(100 * runStages(row).fraction));
      return undefined;
    },
  });
  return end ?? leaveToTray();
}

function endOf(row: GenRun): RunEnd {
  clearStatus();
  if (row.state === 'done') {
    if (row.openPath) {
      void refreshTreeForPath(row.openPath);
      tellFinished(row.openPath);
    }
    return { outcome: 'done', openPath: row.openPath ?? null };
  }
  if (row.state === 'cancelled') return { outcome: 'stopped', openPath: null };
  const refused = row.errorCode ?? 'failed';
  change({ refused });
  return { outcome: 'failed', openPath: null, message: t(errorKey(refused)) };
}

/** A finished one plays by itself, unless the person does something else first. In a chat it becomes a card. */
function landing(isInChat: boolean): NonNullable<ReturnType<typeof createFlow.get>['videoRun']> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    land(openPath) {
      if (isInChat || !openPath) return;
      const typedBefore = recallStreamRequest();
      const isWaiting = () => {
        const { done, run } = createFlow.get();
        const typed = recallStreamRequest();
        return done?.openPath === openPath && run !== null && (typed === null || typed === typedBefore);
      };
      timer = setTimeout(() => isWaiting() && void openNow(), LANDING_MS);
    },
    cancelLanding: () => clearTimeout(timer),
  };
}

function change(news: Partial<ShownVideo>): void {
  shownVideo.update((video) => video && { ...video, ...news });
}

function codeOf({ data, status }: ApiError): string {
  const { error } = (data ?? {}) as { error?: unknown };
  return typeof error === 'string' ? error : `http_${status}`;
}
