// A picture of the explainer is drawn again by the service, after a note of the person. One at a time; the page takes the new
// picture as one step that can be undone.

import type { MotionOp } from '#shared/motion/scene-operations.ts';
import type { RedrawReading } from '#shared/service/explainers.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { statusOf } from '../../core/service/network-error.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { StudioModel } from './read-studio.ts';

export interface RedrawState {
  /** The scene whose own picture is drawn. */
  sceneId: string;
  /** "drawing", "building" or "checking", as far as the screen knows. */
  stage: string;
}

/** The scenes that a new picture has just reached. */
export interface Landed {
  ids: readonly string[];
  at: number;
}

export interface RedrawHost {
  t: Translate;
  /** Of the explainer that is open in the studio now; null once it is closed. */
  filePath(): string | null;
  model(): StudioModel | null;
  redrawing(): RedrawState | null;
  setRedrawing(state: RedrawState | null): void;
  setLanded(landed: Landed): void;
  flushText(): Promise<unknown>;
  flushSave(): Promise<unknown>;
  ops(list: MotionOp[], label: string): Promise<boolean>;
  /** Shows a scene on the stage when all of it is there. */
  showScene(id: string): void;
  /** In tests, time passes faster. */
  pause?(ms: number): Promise<void>;
}

const MOST_STEPS = 16;
const MOST_POLLS = 200;
const [FIRST_POLL_MS, POLL_MS] = [1500, 2500];
const SILENT = { noRetry: true, silent: true, credentials: 'include' } as const;

const log = createLogger('motion');

/** The scene that owns the picture shown in this one; null when nothing is drawn there. */
export function pictureRootOf({ scenes }: Pick<StudioModel, 'scenes'>, id: string): string | null {
  let scene = scenes.find((one) => one.id === id);
  for (let step = 0; scene && step < MOST_STEPS; step++) {
    if (scene.visualKind === 'diagram') return scene.id;
    const { ref } = scene;
    scene = scenes.find((one) => one.id === ref);
  }
  return null;
}

/** What would be drawn for this scene: the whole of a directed one, else its picture. */
export function redrawRoot(model: StudioModel, id: string): string | null {
  return model.scenes.find((scene) => scene.id === id)?.director ? id : pictureRootOf(model, id);
}

/** Answers whether the service has taken the request. */
export async function redraw(host: RedrawHost, sceneId: string, note: string): Promise<boolean> {
  const [filePath, model] = [host.filePath(), host.model()];
  const root = model && redrawRoot(model, sceneId);
  if (!filePath || !root || host.redrawing()) return false;
  // Held from now on: a second press must not ask twice.
  host.setRedrawing({ sceneId: root, stage: 'drawing' });
  try {
    await host.flushText();
    const isSaved = await host.flushSave().catch(() => false);
    if (isSaved === false) log.warn('[motion-redraw] save flush failed — asking anyway');
    const body = { filePath, sceneId: root, note: note.trim() };
    const job = await ask('POST /motion/redraw', {}, { body, ...SILENT });
    const drawn = job.sceneId ?? root;
    remember(filePath, { id: job.id, root: drawn });
    void followRedraw(host, filePath, job.id, drawn);
    return true;
  } catch (error) {
    const status = error instanceof ApiError ? error.status : 0;
    log.warn('[motion-redraw] refused', status);
    host.setRedrawing(null);
    const text = status === 429 ? 'redrawLimit' : status === 409 ? 'redrawBusy' : 'redrawFailed';
    showToast(host.t(`motion.studio.${text}`), { kind: 'info' });
    return false;
  }
}

export async function followRedraw(
  host: RedrawHost,
  filePath: string,
  id: string,
  root: string,
): Promise<void> {
  const { t, pause } = host;
  const fail = (text = 'redrawFailed') => showToast(t(`motion.studio.${text}`), { kind: 'info' });
  const isHere = () => host.filePath() === filePath;
  host.setRedrawing({ sceneId: root, stage: 'drawing' });
  let missing = 0;
  let isLeft = false;
  try {
    const drawn = await followJob<RedrawReading | null, RedrawReading | 'failed'>({
      firstMs: FIRST_POLL_MS,
      everyMs: ({ looks }) => (looks < 3 ? FIRST_POLL_MS : POLL_MS),
      mostLooks: MOST_POLLS,
      isWanted: isHere,
      pause,
      ask: () => ask('GET /motion/redraw/:id', { id }, SILENT),
      hear(answer) {
        missing = 0;
        if (answer?.state !== 'running') return answer ?? undefined;
        host.setRedrawing({ sceneId: root, stage: answer.stage || 'drawing' });
        return undefined;
      },
      missed: (failure) => (statusOf(failure) === 404 && ++missing >= 3 ? 'failed' : undefined),
    });
    isLeft = !drawn && !isHere();
    if (drawn === 'failed') fail();
    else if (drawn?.state === 'failed') {
      log.warn('[motion-redraw] failed', drawn.code);
      fail(drawn.code === 'limit' ? 'redrawLimit' : undefined);
    } else if (drawn) await land(host, drawn, root, fail);
  } finally {
    // Whoever has left the studio gets the picture when they come back.
    if (!isLeft) forget(filePath, id);
    // The studio may have another explainer by now, with a redraw of its own.
    if (isHere()) host.setRedrawing(null);
  }
}

/** The studio was left while a picture was being drawn, or the window was loaded anew: it is followed again. */
export function resumeRedraw(host: RedrawHost): void {
  const filePath = host.filePath();
  const record = filePath && recall(filePath);
  if (filePath && record && !host.redrawing()) void followRedraw(host, filePath, record.id, record.root);
}

/** The page has another name or place: there, its picture is waited for. */
export function moveRedraw(from: string, to: string): void {
  const record = recall(from);
  if (!record) return;
  forget(from, record.id);
  remember(to, record);
}

async function land(host: RedrawHost, answer: RedrawReading, root: string, fail: () => void): Promise<void> {
  const { director, svg = null, model3d = null } = answer;
  const op: MotionOp = director ? { t: 'director', director } : { t: 'art', id: root, svg, model3d };
  if (!(await host.ops([op], 'Redraw picture'))) {
    log.warn('[motion-redraw] the new picture could not be applied');
    fail();
    return;
  }
  const model = host.model();
  const ids = model?.scenes.filter(({ id }) => pictureRootOf(model, id) === root).map(({ id }) => id);
  host.setLanded({ ids: ids?.length ? ids : [root], at: Date.now() });
  showToast(host.t('motion.studio.redrawDone'), { kind: 'success', durationMs: 6000 });
  setTimeout(() => host.showScene(root), 150);
}

interface RedrawRecord {
  id: string;
  root: string;
}

const keyOf = (filePath: string) => `lx_motion_redraw:${filePath}`;

function remember(filePath: string, record: RedrawRecord): void {
  try {
    sessionStorage.setItem(keyOf(filePath), JSON.stringify(record));
  } catch {
    // It is followed all the same, as long as the window stays.
  }
}

function recall(filePath: string): RedrawRecord | null {
  try {
    const { id, root } = JSON.parse(sessionStorage.getItem(keyOf(filePath)) ?? '{}');
    return typeof id === 'string' && typeof root === 'string' ? { id, root } : null;
  } catch {
    return null;
  }
}

function forget(filePath: string, id: string): void {
  if (recall(filePath)?.id === id) sessionStorage.removeItem(keyOf(filePath));
}
