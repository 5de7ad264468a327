// Carries an upload out: the files go into the window's queue, and folders that hold nothing are made.

import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { retryWithBackoff } from '#shared/files/folder-sync.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { landedPath } from '../upload-file.ts';
import type { UploadJob } from '../upload-jobs.ts';
import { queueUploads } from '../upload-queue.ts';
import { pickLandingRelPath } from './landing-page.ts';
import type { UploadPlan } from './landing-place.ts';

export interface UploadPass {
  jobs: readonly UploadJob[];
  folderPath: string;
  /** Settles when the folders that hold nothing are there. The person is told of those that could not be made. */
  foldersMade: Promise<void>;
}

export function startPass({ parentPath, inputs, emptyFolders, folderPath }: UploadPlan): UploadPass {
  return {
    jobs: queueUploads(inputs, parentPath, folderPath),
    folderPath,
    foldersMade: makeFolders(emptyFolders.map((path) => `${parentPath}/${path}`)),
  };
}

/** The uploaded file to open, by its path in the drive. */
export function landingFile({ jobs }: UploadPass): string | undefined {
  return pickLandingRelPath(jobs.map((job) => ({ relativePath: landedPath(job) })));
}

async function makeFolders(paths: readonly string[]): Promise<void> {
  const missing: string[] = [];
  for (const path of paths) {
    const made = await retryWithBackoff(async () => {
      const { success } = await window.veskarune.createFolder(parentOf(path), leafOf(path));
      return success || null;
    });
    if (!made) missing.push(leafOf(path));
  }
  if (missing.length === 0) return;
  showToast(translateStandalone('upload.foldersMissing', { names: missing.join(', ') }), { kind: 'error' });
}
