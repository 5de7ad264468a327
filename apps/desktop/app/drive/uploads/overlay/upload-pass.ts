// Carries an upload out: the files go into the window's queue, and folders that hold nothing are made.

import { makeFolders } from '../make-folders.ts';
import { landedPath } from '../upload-file.ts';
import type { UploadJob } from '../upload-jobs.ts';
import { queueUploads } from '../upload-queue.ts';
import { pickLandingRelPath } from './landing-page.ts';
import type { UploadPlan } from './landing-place.ts';

export interface UploadPass {
  jobs: readonly UploadJob[];
  /** Where the folder is now: it may be renamed while its files arrive. */
  readonly folderPath: string;
  /** Settles when the folders that hold nothing are there. The person is told of those that could not be made. */
  foldersMade: Promise<void>;
}

export function startPass({ parentPath, inputs, emptyFolders, folderPath }: UploadPlan): UploadPass {
  const jobs = queueUploads(inputs, parentPath, folderPath);
  return {
    jobs,
    get folderPath() {
      return jobs[0]?.intendedFolderPath ?? folderPath;
    },
    foldersMade: makeFolders(parentPath, emptyFolders),
  };
}

/** The uploaded file to open, by its path in the drive. */
export function landingFile({ jobs }: UploadPass): string | undefined {
  return pickLandingRelPath(jobs.map((job) => ({ relativePath: landedPath(job) })));
}
