// The work behind the steps of a film: files are brought, the scenes are planned, the film is made and followed to its end.

import { parentOf } from '#shared/files/drive-path.ts';
import { isPage } from '#shared/files/file-kind.ts';
import { LONGEST_BRIEF, MOST_VIDEO_SOURCES, UPLOAD_PREFIX } from '#shared/motion/video/storyboard.ts';
import type { VideoJobResult, VideoPlanBody } from '#shared/motion/video/video-routes.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { changeFlow, changesKept, dropFlow, flowOf, putFlow, type VideoFlowState } from './flow-state.ts';
import { recall, remember } from './job-memory.ts';
import { withVoiceForWords } from './narration.ts';
import { type SlidesVideoApi, slidesVideoApi, videoErrorCode } from './slides-video-api.ts';
import {
  type BringFile,
  canBeShown,
  isUpload,
  readAttached,
  readFile,
  VIDEO_FILE,
  type VideoSourceItem,
  workspaceSource,
} from './sources.ts';

export interface VideoHost {
  workspaceId: string;
  /** The conversation that it is made for; empty outside of all. A new one has none yet. */
  threadId?: string;
  /** A film shows pages as they are saved: what was written a moment ago is saved first. False when that fails. */
  saveFirst?(paths: readonly string[]): Promise<boolean>;
  /** Where a film goes that is put beside a page; without it, in the page's folder. */
  folderBeside?(path: string): string;
  /** The film is there. */
  onMade?(result: VideoJobResult): void;
  api?: SlidesVideoApi;
  bring?: BringFile;
}

export interface VideoWishes {
  paths?: readonly string[];
  files?: readonly File[];
  brief?: string;
  /** Where the film is put; without one, beside its first page or picture. */
  folderPath?: string;
}

const POLL_MS = 1000;
/** A film takes minutes, and a network may be gone for some of them. */
const MOST_FAILED_POLLS = 120;

const log = createLogger('slides-video');
/** The plans that are being made, by the flow's key. */
const planning = new Map<string, AbortController>();
const followed = new Set<string>();

/** Begins with what was named already. What the person has written for a film that isn't being made yet is kept for its scenes. */
export function beginVideo(
  key: string,
  host: VideoHost,
  { paths = [], files = [], brief = '', folderPath = '' }: VideoWishes = {},
): void {
  planning.get(key)?.abort();
  const before = flowOf(key);
  const isUnmade = before && before.step !== 'making' && before.step !== 'done';
  const written = isUnmade ? { storyboard: before.storyboard, own: before.own } : {};
  const asked = brief.slice(0, LONGEST_BRIEF);
  const briefs = asked
    ? { brief: asked, firstBrief: asked }
    : isUnmade && { brief: before.brief, firstBrief: before.firstBrief };
  putFlow(key, { ...written, ...briefs, folderPath });
  void addPaths(key, paths, host);
  void addFiles(key, files, host);
}

/** A film that this window has asked for before it was loaded again. */
export function resumeVideo(threadId: string, host: VideoHost): void {
  const job = recall(threadId);
  if (!job || flowOf(threadId)) return;
  putFlow(threadId, { ...job.flow, step: 'making', jobId: job.jobId });
  void follow(threadId, job.jobId, job.isMade ? { ...host, onMade: undefined } : host);
}

export function closeVideo(key: string, { threadId }: Pick<VideoHost, 'threadId'>): void {
  planning.get(key)?.abort();
  if (threadId !== undefined) remember(threadId, null);
  dropFlow(key);
}

/** Pages and pictures are shown where they lie; other files, and those of conversations, are brought first. */
export async function addPaths(key: string, paths: readonly string[], host: VideoHost): Promise<void> {
  const known = new Set(flowOf(key)?.sources.map((item) => item.key));
  const fitting = [...new Set(paths)].filter((path) => canBeShown(path) && !known.has(path));
  await Promise.all(
    fitting.map((path) => {
      const item = workspaceSource(path);
      if (VIDEO_FILE.test(path) && !isUpload(item)) return addSource(key, item);
      return bringSource(key, { ...item, path: '', status: 'reading' }, () =>
        readAttached(host.workspaceId, path, host.bring),
      );
    }),
  );
}

export async function addFiles(key: string, files: readonly File[], host: VideoHost): Promise<void> {
  const fitting = files.filter(({ name }) => canBeShown(name));
  const bringing = fitting.map((file) => {
    const item = { key: `picked:${crypto.randomUUID()}`, path: '', name: file.name, kind: 'page' };
    return bringSource(key, { ...item, status: 'reading' }, () => readFile(host.workspaceId, file, host.bring));
  });
  if (fitting.length < files.length) changeFlow(key, { problem: 'unsupported' });
  await Promise.all(bringing);
}

/** False when there are as many as a film takes. */
export function addSource(key: string, item: VideoSourceItem): boolean {
  const isFull = (flowOf(key)?.sources.length ?? 0) >= MOST_VIDEO_SOURCES;
  changeFlow(key, ({ sources }) =>
    isFull ? { problem: 'too_many' } : { sources: [...sources, item], problem: '' },
  );
  return !isFull;
}

export function removeSource(key: string, itemKey: string): void {
  changeFlow(key, ({ sources }) => ({ sources: sources.filter((item) => item.key !== itemKey), problem: '' }));
}

/** What can be shown is there, and nothing else is on its way. */
export function canPlan({ sources }: VideoFlowState): boolean {
  return (
    sources.some(({ status }) => status === 'ready') && sources.every(({ status }) => status !== 'reading')
  );
}

export async function planVideo(key: string, host: VideoHost): Promise<void> {
  const flow = flowOf(key);
  if (!flow || !canPlan(flow) || flow.step === 'planning') return;
  const ending = new AbortController();
  planning.set(key, ending);
  changeFlow(key, { step: 'planning', problem: '' });
  try {
    await saveSources(flow, host);
    const plan = await apiOf(host).plan(planBody(flow), ending.signal);
    if (ending.signal.aborted) return;
    changeFlow(key, (before) => ({ step: 'storyboard', plan, ...changesKept(before, plan) }));
  } catch (error) {
    if (ending.signal.aborted) return;
    log.warn('plan failed', codeOf(error));
    changeFlow(key, { step: 'sources', problem: codeOf(error) });
  } finally {
    if (planning.get(key) === ending) planning.delete(key);
  }
}

/** Also ends a plan that is still being made. */
export function backToSources(key: string): void {
  planning.get(key)?.abort();
  changeFlow(key, { step: 'sources', problem: '' });
}

export async function startVideo(key: string, host: VideoHost): Promise<void> {
  const flow = flowOf(key);
  if (!flow?.storyboard || flow.step !== 'storyboard') return;
  const { storyboard, sources } = flow;
  changeFlow(key, { step: 'making', status: null, jobId: '', problem: '' });
  const shown = sources.filter((item) => item.status === 'ready' && !isUpload(item)).map(({ path }) => path);
  const beside = shown.find(isPage) ?? shown[0];
  const folderPath = flow.folderPath || (beside && (host.folderBeside ?? parentOf)(beside));
  try {
    await saveSources(flow, host);
    const { id } = await apiOf(host).start({
      storyboard: withVoiceForWords(storyboard),
      ...(folderPath && { folderPath }),
    });
    changeFlow(key, { jobId: id });
    if (host.threadId !== undefined)
      remember(host.threadId, { jobId: id, title: storyboard.title, flow: flowOf(key) });
    await follow(key, id, host);
  } catch (error) {
    log.warn('start failed', codeOf(error));
    changeFlow(key, { step: 'storyboard', problem: codeOf(error) });
  }
}

export async function cancelVideo(key: string, host: VideoHost): Promise<void> {
  const jobId = flowOf(key)?.jobId;
  if (!jobId) return;
  await apiOf(host)
    .cancel(jobId)
    .catch((error) => {
      log.warn('cancel failed', codeOf(error));
      changeFlow(key, { problem: codeOf(error) });
    });
}

async function follow(key: string, jobId: string, host: VideoHost): Promise<void> {
  if (followed.has(jobId)) return;
  followed.add(jobId);
  try {
    const problem = await followJob({
      everyMs: POLL_MS,
      ask: () => apiOf(host).status(jobId),
      hear(status) {
        if (status.state === 'done' && status.result) host.onMade?.(status.result);
        // Where the person has closed the flow, the film still becomes a card.
        if (flowOf(key)?.jobId === jobId) changeFlow(key, { status });
        if (status.state === 'running') return undefined;
        return status.state === 'done' ? '' : (status.code ?? status.state);
      },
      missed(failure, { misses }) {
        if (failure instanceof ApiError && failure.status === 404) return 'job_gone';
        return misses > MOST_FAILED_POLLS ? codeOf(failure) : undefined;
      },
    });
    end(key, jobId, host, problem ?? '');
  } finally {
    followed.delete(jobId);
  }
}

/** Whoever can, goes back to the scenes. */
function end(key: string, jobId: string, { threadId }: VideoHost, problem: string): void {
  const flow = flowOf(key);
  if (flow?.jobId !== jobId) return;
  if (threadId !== undefined) remember(threadId, problem ? null : { jobId, isMade: true });
  if (!problem) {
    changeFlow(key, { step: 'done', problem });
    return;
  }
  changeFlow(key, {
    step: flow.storyboard ? 'storyboard' : 'sources',
    problem: problem === 'cancelled' ? '' : problem,
  });
}

async function saveSources({ sources }: VideoFlowState, { saveFirst }: VideoHost): Promise<void> {
  const paths = sources.filter((item) => item.path && !isUpload(item)).map(({ path }) => path);
  if ((await saveFirst?.(paths)) === false) throw Object.assign(new Error('not saved'), { code: 'unsaved' });
}

function planBody({ sources, brief }: VideoFlowState): VideoPlanBody {
  const ready = sources.filter(({ status }) => status === 'ready');
  return {
    paths: ready.filter((item) => !isUpload(item)).map(({ path }) => path),
    uploads: ready.filter(isUpload).map(({ path }) => path.slice(UPLOAD_PREFIX.length)),
    brief: oneLine(brief),
  };
}

async function bringSource(
  key: string,
  item: VideoSourceItem,
  read: () => Promise<VideoSourceItem>,
): Promise<void> {
  if (!addSource(key, item)) return;
  const change = (changed: Partial<VideoSourceItem>) =>
    changeFlow(key, ({ sources }) => ({
      sources: sources.map((one) => (one.key === item.key ? { ...one, ...changed } : one)),
    }));
  try {
    change(await read());
  } catch (error) {
    log.warn('source not read', String(error).slice(0, 120));
    change({ status: 'failed' });
  }
}

function apiOf({ api }: VideoHost): SlidesVideoApi {
  return api ?? slidesVideoApi;
}

function codeOf(error: unknown): string {
  return videoErrorCode(error) ?? 'failed';
}
