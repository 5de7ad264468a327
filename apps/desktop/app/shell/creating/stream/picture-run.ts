// Has a picture drawn at the service, beside the other media of its folder. Whoever leaves meanwhile finds it in the tray.

import type { GenRun } from '#shared/service/generation.ts';
import { watchStop } from '../../../ai-partner/element-edit/watch-stop.ts';
import { ApiError } from '../../../core/service/api-client.ts';
import { ask } from '../../../core/service/ask.ts';
import { detectLocale, translateStandalone as t } from '../../../core/words/translate.ts';
import { followListed } from '../../../create/runs/read-runs.ts';
import { isGenerating } from '../../../create/tray/row-view.ts';
import { MEDIA_FOLDER } from '../../../drive/model/page-folder.ts';
import { pictureSlug } from '../../../generation/pictures/draw.ts';
import { classifyDrawError } from '../../../motion/gallery/draw.ts';
import { closedAtEnd } from '../../ai-runs/closed-at-end.ts';
import type { RunEnd } from '../../ai-runs/run-end.ts';
import { clearStatus } from '../../ai-runs/run-status.ts';
import { showWorking } from '../../ai-runs/run-steps.ts';
import { tellFinished } from '../../ai-runs/tell-finished.ts';
import { pathLater } from '../../files/path-moves.ts';
import { refreshTreeForPath } from '../../files/tree/folder-tree.ts';
import { createSessionId } from '../create-session.ts';
import { createFlow, setFlow } from '../flow/flow-state.ts';
import { giveBackRequest } from './run-request.ts';
import { watchRun } from './watched-run.ts';

export interface AskedPicture {
  request: string;
  folderPath: string;
  /** What the person calls it; otherwise its file is named after the request. */
  name?: string;
  /** The request with what was answered about it. */
  aiPrompt?: string;
  /** "image" or "infographic". */
  format?: string;
}

const DRAWN_WITHIN_MS = 180_000;
const EVERY_MS = 1000;

/** True when it is there. */
export function runPictureOnStream(asked: AskedPicture): Promise<boolean> {
  return watch(asked, (folderPath, signal) => draw({ ...asked, folderPath }, signal));
}

async function draw(asked: AskedPicture, signal: AbortSignal): Promise<string> {
  const { request, folderPath, name, aiPrompt = request, format = 'image' } = asked;
  // The words alone don't say that it is to explain something.
  const brief = format === 'infographic' ? `${t('kinds.infographic.label')}: ${aiPrompt}` : aiPrompt;
  const options = { timeoutMs: DRAWN_WITHIN_MS, noRetry: true, credentials: 'include', signal } as const;
  const about = { name: pictureSlug(name || request), lang: detectLocale(), originalPrompt: request };
  const body = { folderPath, brief, ...about, createSessionId: createSessionId.get() ?? undefined };
  const folderNow = pathLater(folderPath);
  const { url } = await ask('POST /images/draw', {}, { body, ...options });
  return `${folderNow()}/${url}`;
}

/** One that is being drawn already: after a reload, or from the tray. */
export async function followPicture(run: GenRun): Promise<void> {
  const request = run.originalPrompt || run.title || '';
  const drawnFor = (run.folderPath ?? '').replace(new RegExp(`/${MEDIA_FOLDER}/?$`), '');
  let isFirst = true;
  await watch({ request, folderPath: drawnFor }, async (folderPath, signal) => {
    if (!isFirst) return draw({ request, folderPath }, signal);
    isFirst = false;
    const isOver = (row: GenRun) => (isGenerating(row) ? undefined : row);
    const now = isOver(run) ?? (await followListed(run.id, { firstMs: EVERY_MS, signal, hear: isOver }));
    if (!now) throw new Error('the run is gone');
    if (!now.openPath) throw new ApiError(500, 'the picture was not drawn');
    return now.openPath;
  });
}

/** The folder may get another name before there is a picture in it, or another try. */
async function watch(
  { request, folderPath, aiPrompt, format = 'image' }: AskedPicture,
  getPath: (folderPath: string, signal: AbortSignal) => Promise<string>,
): Promise<boolean> {
  const folderNow = pathLater(folderPath);
  const mediaNow = () => `${folderNow()}/${MEDIA_FOLDER}`;
  const outcome = await watchRun(
    { prompt: request, folder: mediaNow(), kind: 'images', details: aiPrompt },
    {
      isEdit: false,
      reword: () => giveBackRequest({ folderPath: folderNow(), visualFormat: format }, request),
    },
    () =>
      closedAtEnd<RunEnd>(async (atEnd) => {
        atEnd(clearStatus);
        const stop = watchStop();
        atEnd(stop.dispose);
        const ending = new AbortController();
        stop.onStop(() => ending.abort());
        showWorking(t('mediaGallery.drawing'));
        const folder = mediaNow();
        setFlow({ pictures: null, pictureRun: { folder, before: await namesIn(folder) } });
        try {
          const path = await getPath(folderNow(), ending.signal);
          if (createFlow.get().run) setFlow({ pictures: [path] });
          void refreshTreeForPath(path);
          tellFinished(path);
          return { outcome: 'done', openPath: path };
        } catch (error) {
          if (ending.signal.aborted) return { outcome: 'stopped', openPath: null };
          const { status, message } = error instanceof ApiError ? error : { status: 0, message: '' };
          const problem = classifyDrawError(status, message);
          return { outcome: 'failed', openPath: null, message: t(`mediaGallery.drawProblem.${problem}`) };
        }
      }),
  );
  return outcome === 'done';
}

async function namesIn(folder: string): Promise<string[] | null> {
  const listed = await window.veskarune.importFolder(folder).catch(() => null);
  if (listed?.status === 404) return [];
  return listed?.tree?.map(({ name }) => name) ?? null;
}
