// Carries an upload out: the files go into the window's queue, and folders that hold nothing are made.

import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { retryWithBackoff } from '#shared/files/folder-sync.ts';
import { landedPath } from '../upload-file.ts';
import type { UploadJob } from '../upload-jobs.ts';
import { queueUploads } from '../upload-queue.ts';
import { pickLandingRelPath } from './landing-page.ts';
import type { UploadPlan } from './landing-place.ts';

export interface UploadPass {
  jobs: readonly UploadJob[];
  folderPath: string;
  /** Settles with the folders that could not be made. */
  missingFolders: Promise<string[]>;
}

export function startPass({ parentPath, inputs, emptyFolders, folderPath }: UploadPlan): UploadPass {
  return {
    jobs: queueUploads(inputs, parentPath, folderPath),
    folderPath,
    missingFolders: makeFolders(emptyFolders.map((path) => `${parentPath}/${path}`)),
  };
}

/** The uploaded file to open, by its path in the drive. */
export function landingFile({ jobs }: UploadPass): string | undefined {
  return pickLandingRelPath(jobs.map((job) => ({ relativePath: landedPath(job) })));
}

async function makeFolders(paths: readonly string[]): Promise<string[]> {
  const missing: string[] = [];
  for (const path of paths) {
    const made = await retryWithBackoff(async () => {
      const { success } = await window.veskarune.createFolder(parentOf(path), leafOf(path));
      return success || null;
    });
    if (!made) missing.push(path);
  }
  return missing;
}
