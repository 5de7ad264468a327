// The one queue of this window for files on their way into the drive. They go one after another; a failed one never
// holds up the next.

import { isInside } from '#shared/files/drive-path.ts';
import {
  BEFORE_HARD_RECOVER_EVENT,
  BEFORE_SOFT_RELOAD_EVENT,
  FILE_DROP_EVENT,
  type FileDrop,
  sendWindowEvent,
  UPLOAD_COMPLETE_EVENT,
} from '../../core/window-events.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { makeFolders } from './make-folders.ts';
import { folderLater, untilLetGo } from './moving-folders.ts';
import { isStopRequested, requestStop } from './resilient-step.ts';
import { UploadStoppedError } from './upload-errors.ts';
import { abortUpload, dropUpload, uploadFile } from './upload-file.ts';
import {
  addUploads,
  removeUploads,
  tellOfUploads,
  UNFINISHED,
  type UploadInput,
  type UploadJob,
  uploadJobs,
} from './upload-jobs.ts';
import { dispatchUploadProgress, flushUploadComplete, scheduleUploadComplete } from './upload-news.ts';

const LEAVING = ['beforeunload', BEFORE_SOFT_RELOAD_EVENT, BEFORE_HARD_RECOVER_EVENT];

let isRunning = false;
let lastRun = Promise.resolve();

/**
 * Hears of files dropped on folders, and keeps the window from going away while files are under way, until the function
 * that it answers is called.
 */
export function installUploadQueue(): () => void {
  const hear = (event: Event): void => {
    const { files, emptyFolders = [], destPath } = (event as CustomEvent<FileDrop>).detail;
    queueUploads(files, destPath);
    if (emptyFolders.length === 0) return;
    const folderNow = folderLater(destPath);
    void makeFolders(destPath, emptyFolders).then(() =>
      sendWindowEvent(UPLOAD_COMPLETE_EVENT, { destinations: [folderNow()] }),
    );
  };
  const stay = (event: Event): void => {
    if (isRunning) event.preventDefault();
  };
  window.addEventListener(FILE_DROP_EVENT, hear);
  for (const name of LEAVING) window.addEventListener(name, stay);
  return () => {
    window.removeEventListener(FILE_DROP_EVENT, hear);
    for (const name of LEAVING) window.removeEventListener(name, stay);
  };
}

export function queueUploads(
  inputs: Iterable<UploadInput>,
  destPath: string,
  intendedFolderPath?: string,
): UploadJob[] {
  const added = addUploads(inputs, destPath, intendedFolderPath);
  void processQueue();
  return added;
}

/** Uploads until nothing is left to do. While that goes on, another call changes nothing. */
export function processQueue(): Promise<void> {
  if (!isRunning) {
    isRunning = true;
    lastRun = uploadAll();
  }
  return lastRun;
}

/** Stops everything that is under way or waits, and settles when it has stopped. */
export async function stopUploads(): Promise<void> {
  if (!isRunning) return;
  requestStop(true);
  for (const job of uploadJobs()) abortUpload(job);
  await lastRun;
  requestStop(false);
}

/** For a folder that was deleted: what is on its way there would make it anew. The person can still have it go on. */
export function stopUploadsInto(folder: string): void {
  for (const job of uploadJobs()) {
    if (!isInside(job.destPath, folder)) continue;
    if (job.status === 'pending') job.status = 'stopped';
    else if (UNFINISHED.includes(job.status)) abortUpload(job);
  }
  tellOfUploads();
}

/** Tries again what failed or was stopped; each file goes on where it stood. */
export function retryUploads(jobs: Iterable<UploadJob> = uploadJobs()): Promise<void> {
  for (const job of jobs) {
    if (job.status !== 'error' && job.status !== 'stopped') continue;
    job.status = 'pending';
    delete job.error;
  }
  tellOfUploads();
  return processQueue();
}

/** Forgets what is no longer under way, of these jobs or of all. */
export function clearUploads(jobs: Iterable<UploadJob> = uploadJobs()): void {
  const cleared = new Set(jobs);
  const isOver = (job: UploadJob): boolean => cleared.has(job) && !UNFINISHED.includes(job.status);
  for (const job of uploadJobs()) if (isOver(job)) dropUpload(job);
  removeUploads(isOver);
}

async function uploadAll(): Promise<void> {
  const waiting = uploadJobs().filter(({ status }) => status === 'pending' || status === 'uploading');
  const announced = [...new Set(waiting.map(({ destPath }) => destPath))];
  if (announced.length > 0) dispatchUploadProgress(true, announced);

  const completed = new Set<string>();
  for (;;) {
    await untilLetGo();
    if (isStopRequested()) {
      stopAll();
      break;
    }
    const job = uploadJobs().find(({ status }) => status === 'pending');
    if (!job) break;
    await uploadNext(job);
    if (job.status === 'complete') scheduleUploadComplete(completed.add(job.destPath));
  }
  isRunning = false;
  if (completed.size > 0) flushUploadComplete();
  if (announced.length > 0) dispatchUploadProgress(false, announced);
}

async function uploadNext(job: UploadJob): Promise<void> {
  job.status = 'uploading';
  tellOfUploads();
  try {
    await uploadFile(job);
    job.status = 'complete';
    job.progress = 100;
  } catch (error) {
    const isStopped = error instanceof UploadStoppedError || isStopRequested();
    job.status = isStopped ? 'stopped' : 'error';
    if (isStopped) delete job.error;
    else job.error = (error as Error)?.message || translateStandalone('upload.failedPlain');
  }
  tellOfUploads();
}

function stopAll(): void {
  for (const job of uploadJobs()) if (UNFINISHED.includes(job.status)) job.status = 'stopped';
  tellOfUploads();
}
