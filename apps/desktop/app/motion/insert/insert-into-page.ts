// Brings an explainer's film, or a picture or sound, into a page that the person chooses. A film takes a while: the page is
// open and can be written in meanwhile, and the film lands there as soon as both are ready.
import { isInside, leafOf } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import { detectLocale, translateStandalone as t } from '../../core/words/translate.ts';
import type { ExportView } from '../export/export-view.ts';
import { stopExport } from '../export/use-motion-export.ts';
import { pageLabel } from './labels.ts';
import { embedCommandValue } from './payload.ts';
import { explainerMade, prepareVideo } from './prepare-video.ts';
import { pruneWhenSaved } from './prune.ts';
import { readSavedVideo, type SavedVideo, saveVideo } from './saved-video.ts';

export interface InsertHost {
  openPage(path: string): Promise<void>;
  /** The page whose frame takes changes at this moment. */
  editedPage(): string | null;
  /** The page is open, and this person may not change it. */
  refusesChanges(path: string): boolean;
  /** Hears whenever there may be another one. */
  onEditedPage(hear: () => void): () => void;
  /** Hears of each item that is renamed or moved. */
  onPathMove(hear: (from: string, to: string) => void): () => void;
  send(action: ToolbarAction): void;
}

/** Whoever asks for the explainer itself ("make-one", "block") names the run that makes it. */
export interface VideoWish {
  pagePath: string;
  explainerPath: string;
  title: string;
  from: string;
  anchorEleId?: string;
  /** The film that it takes the place of, and the version of that. */
  targetEleId?: string;
  oldKey8?: string;
  explainerId?: string;
  /** The placeholder of the film, when that is there. None any more: the film has come already, or isn't wanted. */
  anchor?(): string | undefined;
  /** Other windows may bring the same film. Settles when it is this one's turn. */
  turn?(): Promise<unknown>;
}

export interface VideoInsert extends VideoWish {
  id: number;
  editorReady: boolean;
  view: ExportView | null;
  jobId: string | null;
  done: boolean;
}

type Prepare = (pagePath: string) => Promise<string | null | undefined>;

/** Waits for the person to choose a page. */
export type PendingChoice =
  | { kind: 'video'; explainerPath: string; title: string; from: string }
  | { kind: 'image'; imageKey?: string; prepare?: Prepare }
  | { kind: 'audio'; audioKey?: string; prepare?: Prepare };

export const pendingChoice = createStore<PendingChoice | null>(null);
/** The films that are on their way into pages. */
export const videoInserts = createStore<readonly VideoInsert[]>([]);

/** They end with the window. */
const UNSAVED = ['make-one', 'tray', 'block'];
const OPENING_MS = 4000;
const FILE_MS = 60_000;

const log = createLogger('motion');
const stops = new Map<number, AbortController>();
let lastId = 0;

export async function choosePage(
  host: InsertHost,
  pagePath: string,
  choice = pendingChoice.get(),
): Promise<void> {
  pendingChoice.set(null);
  if (!choice) return;
  if (choice.kind === 'video') {
    const { explainerPath, title, from } = choice;
    void insertVideo(host, { pagePath, explainerPath, title, from });
    const begun = videoInserts.get().at(-1)?.id;
    await open(host, pagePath, 'video');
    const insert = videoInserts.get().find(({ id }) => id === begun);
    if (!insert || !host.refusesChanges(insert.pagePath)) return;
    stopInsert(insert);
    tellNotPlaced(insert.pagePath, choice);
    return;
  }
  const { kind, prepare } = choice;
  let key = kind === 'image' ? choice.imageKey : choice.audioKey;
  if (prepare)
    key =
      (await prepare(pagePath).catch((error) =>
        log.warn('[insert-into-page] prepare failed', String(error).slice(0, 120)),
      )) ?? undefined;
  if (!key) return;
  const refused = new AbortController();
  const ready = whenEdited(host, { pagePath }, AbortSignal.any([refused.signal, AbortSignal.timeout(FILE_MS)]));
  await open(host, pagePath, kind);
  if (host.refusesChanges(pagePath)) refused.abort();
  if (!(await ready)) return tellNotPlaced(pagePath, choice);
  const src = mediaRawUrl(key);
  host.send(
    kind === 'image'
      ? { command: 'insertImage', value: JSON.stringify({ src, alt: '' }) }
      : { command: 'insertAudio', value: src },
  );
}

/** Settles once the film is in its page, or is given up. */
export async function insertVideo(
  host: InsertHost,
  wish: VideoWish,
  jobId: string | null = null,
): Promise<void> {
  const id = ++lastId;
  const stop = new AbortController();
  const { signal } = stop;
  stops.set(id, stop);
  change([...videoInserts.get(), { ...wish, id, jobId, editorReady: false, view: null, done: false }]);
  const update = (news: Partial<VideoInsert>) =>
    change(videoInserts.get().map((one) => (one.id === id ? { ...one, ...news } : one)));
  const page = { pagePath: wish.pagePath };
  const offMoves = host.onPathMove((from, to) => {
    if (!isInside(page.pagePath, from)) return;
    page.pagePath = to + page.pagePath.slice(from.length);
    update({ pagePath: page.pagePath });
  });
  void whenEdited(host, page, signal).then((editorReady) => update({ editorReady }));
  let { explainerPath } = wish;
  try {
    if (wish.explainerId)
      explainerPath = await explainerMade(wish.explainerId, signal, (view) => update({ view }));
    const prepare = (resumeId: string | null) =>
      prepareVideo(
        { explainerPath, pagePath: page.pagePath },
        { signal, resumeId, onView: (view, job) => update({ view, jobId: job, explainerPath }) },
      );
    let preparedFor = page.pagePath;
    let video = await prepare(jobId).catch((error) => {
      if (signal.aborted || preparedFor === page.pagePath) throw error;
      return null;
    });
    // The film lies beside the page, which has another place by now.
    while (!video || preparedFor !== page.pagePath) {
      preparedFor = page.pagePath;
      video = await prepare(null);
    }
    // The page may be on its way, or the person has gone on to another one.
    const soon = AbortSignal.any([signal, AbortSignal.timeout(OPENING_MS)]);
    if (!(await whenEdited(host, page, soon)) && !signal.aborted) tellReady(host, page.pagePath);
    await wish.turn?.();
    if (!(await whenEdited(host, page, signal))) return;
    const { title, targetEleId, oldKey8 } = wish;
    const anchorEleId = wish.anchor ? wish.anchor() : wish.anchorEleId;
    if (wish.anchor && !anchorEleId) return;
    const value = embedCommandValue(video, {
      uiLang: detectLocale(),
      title,
      anchorEleId,
      targetEleId,
      useCaret: !anchorEleId && !targetEleId,
    });
    host.send({ command: CANVAS_COMMANDS.insertMotionVideo, value });
    update({ done: true });
    if (oldKey8 && oldKey8 !== video.key8) void pruneWhenSaved(page.pagePath, oldKey8);
  } catch (error) {
    if (signal.aborted) return;
    log.warn('[insert-into-page] the video is not there', String(error).slice(0, 120));
    // Its placeholder says so.
    if (wish.anchor && !explainerPath) return;
    showToast(t('motionInsert.failed', { page: pageLabel(page.pagePath) }), { kind: 'error' });
  } finally {
    stop.abort();
    offMoves();
    stops.delete(id);
    change(videoInserts.get().filter((one) => one.id !== id));
  }
}

export function stopInsert({ id }: Pick<VideoInsert, 'id'>): void {
  // The one that was drawn may not have known its job yet.
  const jobId = videoInserts.get().find((one) => one.id === id)?.jobId;
  stops.get(id)?.abort();
  if (jobId) void stopExport(jobId);
}

/** What was on its way when the window was loaded anew. */
export function resumeInsert(host: InsertHost): void {
  const saved = readSavedVideo();
  if (!saved || videoInserts.get().length > 0) return;
  const { pagePath, explainerPath, title, from, jobId, ...place } = saved;
  const { anchorEleId, targetEleId, oldKey8 } = place;
  void insertVideo(
    host,
    {
      pagePath,
      explainerPath,
      title,
      from,
      ...(anchorEleId && { anchorEleId }),
      ...(targetEleId && { targetEleId }),
      ...(oldKey8 && { oldKey8 }),
    },
    jobId,
  );
}

/** True once the page can be changed; false when the signal comes first. */
export function whenEdited(
  host: InsertHost,
  page: { pagePath: string },
  signal: AbortSignal,
): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (isReady: boolean) => {
      off();
      offMoves();
      signal.removeEventListener('abort', stop);
      resolve(isReady);
    };
    const look = () => host.editedPage() === page.pagePath && end(true);
    const stop = () => end(false);
    const off = host.onEditedPage(look);
    const offMoves = host.onPathMove(look);
    signal.addEventListener('abort', stop);
    if (signal.aborted) stop();
    else look();
  });
}

async function open(host: InsertHost, pagePath: string, kind: string): Promise<void> {
  log.info('[insert-into-page] opening page', leafOf(pagePath).slice(0, 40), kind);
  if (host.editedPage() !== pagePath) await host.openPage(pagePath);
}

function tellReady(host: InsertHost, pagePath: string): void {
  showToast(t('motionInsert.ready', { page: pageLabel(pagePath) }), {
    kind: 'info',
    durationMs: 12_000,
    action: { label: t('motionInsert.openPage'), onClick: () => void host.openPage(pagePath) },
  });
}

let lastTold: { dismiss(): void } | undefined;

/** What was to be placed isn't lost: the person can choose again. */
function tellNotPlaced(pagePath: string, choice: PendingChoice): void {
  // The same words would still offer what was to be placed before.
  lastTold?.dismiss();
  lastTold = showToast(t('motionInsert.notPlaced', { page: pageLabel(pagePath) }), {
    kind: 'warning',
    durationMs: 12_000,
    action: { label: t('motionInsert.chooseAnother'), onClick: () => pendingChoice.set(choice) },
  });
}

function change(next: readonly VideoInsert[]): void {
  videoInserts.set(next);
  const last = next.findLast(({ from, done }) => !UNSAVED.includes(from) && !done);
  saveVideo(last ? recordOf(last) : null);
}

function recordOf(insert: VideoInsert): SavedVideo {
  const { pagePath, explainerPath, title, from, jobId } = insert;
  const { anchorEleId = null, targetEleId = null, oldKey8 = null } = insert;
  return {
    pagePath,
    explainerPath,
    title,
    from,
    anchorEleId,
    targetEleId,
    oldKey8,
    jobId,
    at: Date.now(),
  };
}
