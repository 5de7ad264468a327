// Ties a folder that is being uploaded to the folder of the computer that it came from, so that the two can be synced.
import { isElectron } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { errText } from '../../core/service/network-error.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { SYNC_CHANGED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { PickedFiles } from '../uploads/overlay/pick-files.ts';
import { readForUpload } from '../uploads/overlay/read-for-upload.ts';
import type { UploadPass } from '../uploads/overlay/upload-pass.ts';
import { landedPath } from '../uploads/upload-file.ts';
import { processQueue } from '../uploads/upload-queue.ts';
import { recordUploadedFiles, setupBrowserSync } from './browser-sync.ts';
import { tieOnDesktop } from './own-ties.ts';

/** Waits for the upload's end, also when its dialog is closed. An upload that the person stopped ties nothing. */
export async function tieUploadedFolder(chosen: PickedFiles, pass: UploadPass): Promise<void> {
  await Promise.all([processQueue(), pass.foldersMade]);
  if (pass.jobs.some(({ status }) => status === 'stopped')) return;
  try {
    if (isElectron()) await tieAndSync(pass.folderPath, chosen.selection.path);
    else await tieInBrowser(pass, chosen.directoryHandle);
    sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath: pass.folderPath });
  } catch (failure) {
    showToast(errText(failure, t('sync.errFailed')), { kind: 'error', code: 'sync_failed' });
  }
}

async function tieAndSync(cloudPath: string, localPath: string): Promise<void> {
  const tied = await tieOnDesktop(cloudPath, localPath);
  if (!tied.success) throw new Error(tied.error);
  // The first run finds both sides alike, and remembers that.
  await window.veskarune.invoke('sync:mirrorUp', cloudPath, getAuthToken());
}

async function tieInBrowser(
  { folderPath, jobs }: UploadPass,
  handle: FileSystemDirectoryHandle | null,
): Promise<void> {
  if (!(await setupBrowserSync(folderPath, handle)).success) throw new Error();
  const arrived = jobs.filter(({ status }) => status === 'complete');
  // A few at a time: a record holds its whole file.
  for (let at = 0; at < arrived.length; at += 50) {
    const records = arrived
      .slice(at, at + 50)
      .map((job) => readForUpload(job.file, landedPath(job).slice(folderPath.length + 1)));
    await recordUploadedFiles(folderPath, await Promise.all(records));
  }
}
