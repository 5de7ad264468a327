// What follows when a generation that is watched on the service has ended: well, badly or stopped.
import { isInside } from '#shared/files/drive-path.ts';
import { createLogger } from '../../core/log/logger.ts';
import { contentsIn } from '../../drive/model/page-folder.ts';
import { aiRunning, aiTarget } from '../ai-runs/run-status.ts';
import { folderTree, refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { chatBuild, endChatBuild } from './flow/chat-host.ts';
import { type CreateFlow, createFlow, rememberedBuild, setFlow } from './flow/flow-state.ts';
import { finishCreateFlow, settleRun } from './result-landing.ts';

const PICTURE = /\.(?:png|jpe?g|webp|gif|avif|svg)$/i;

const log = createLogger('create');

/** `outcome` is "done", "error", "cancelled" or another word of the service's. */
export async function onRunEnded(
  openPath: string | null,
  outcome: string,
  errorCode: string | null = null,
  resumable = false,
): Promise<void> {
  const { run, pictureRun, pictures, videoRun } = createFlow.get();
  const isDone = outcome === 'done';
  const isCancelled = outcome === 'cancelled';
  const isInChat = chatBuild.get() !== null;
  if (isInChat) {
    endChatBuild(isDone ? openPath : null, outcome);
    if (run?.folder) settleRunIn(run.folder);
  }
  if (!isDone) rememberedBuild.set(null);
  const recovering = pictureRun && !pictures?.length && recoverPictures(pictureRun);
  const isShown = finishCreateFlow('run-watch', {
    openPath,
    failed: isCancelled || outcome === 'error',
    failCode: isCancelled ? 'cancelled' : errorCode,
    resumable: isCancelled && resumable,
  });
  const opening = !isShown && openPath && !isCancelled && handleOpenFilePath(openPath);
  if (run?.kind === 'video' && isDone) videoRun?.land(openPath, isInChat);
  await Promise.all([recovering, opening]);
}

function settleRunIn(folder: string): void {
  const { path } = aiTarget.get();
  if (!path || !isInside(path, folder)) return;
  log.info('chat run ended — its session run state settled');
  if (aiRunning.get().active) settleRun();
}

/** The stream has missed the pictures as they came: they are the ones that its folder didn't hold before. */
async function recoverPictures(run: NonNullable<CreateFlow['pictureRun']>): Promise<void> {
  try {
    await refreshTreeForPath(run.folder);
    const nodes = contentsIn(folderTree.get())(run.folder);
    if (!nodes) throw new Error('the folder is not listed');
    const drawn = nodes
      .filter(({ type, name }) => type !== 'folder' && PICTURE.test(name) && !run.before?.includes(name))
      .map(({ name }) => `${run.folder}/${name}`);
    // The person may have closed the stream meanwhile.
    if (drawn.length === 0 || createFlow.get().pictureRun !== run) return;
    setFlow({ pictures: drawn });
    log.info('[image-set] recovered the drawn set from the folder', drawn.length);
  } catch (error) {
    log.warn('[image-set] the folder could not be listed', error);
  }
}
