// The files on their way into the drive, in the order in which they were handed over. Whoever shows them hears of every
// change.

import { isHtmlName, segmentsOf } from '#shared/files/drive-path.ts';
import { fileNameLike } from '#shared/files/file-name-from.ts';

/** How much of a file travels in one request, in bytes. */
export const CHUNK_SIZE = 1_048_576;

export type UploadStatus = 'pending' | 'uploading' | 'reconnecting' | 'stopped' | 'complete' | 'error';
export const UNFINISHED: readonly UploadStatus[] = ['pending', 'uploading', 'reconnecting'];

export interface UploadJob {
  id: string;
  file: File;
  /** The folder that the file lands in. */
  destPath: string;
  /** The folder that the caller meant, as it was given. */
  intendedFolderPath?: string;
  /** The name of all that was handed over with it, where there are pages among it. */
  together?: string;
  status: UploadStatus;
  /** 0 to 100. */
  progress: number;
  totalChunks: number;
  uploadedChunks: number;
  /** Why it failed. */
  error?: string;
}

/** A file, or a file with its path below the destination: the folders of that path are made again there. */
export type UploadInput = File | { file: File; relPath: string };

let jobs: readonly UploadJob[] = [];
let changes = 0;
const hearers = new Set<() => void>();

/** A new list whenever jobs come or go. A job's own fields change in place. */
export function uploadJobs(): readonly UploadJob[] {
  return jobs;
}

/** Another number after each change, whether of the list or of a job. */
export function uploadChanges(): number {
  return changes;
}

/** Hears of every change until the function that it answers is called. */
export function subscribeToUploads(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}

export function tellOfUploads(): void {
  changes++;
  for (const hear of [...hearers]) hear();
}

/** Puts one job for each file at the end of the list and answers them. Each has a name that every disk takes. */
export function addUploads(
  inputs: Iterable<UploadInput>,
  destPath: string,
  intendedFolderPath?: string,
): UploadJob[] {
  const base = destPath.replace(/\/+$/, '');
  const given = [...inputs];
  const hasPages = given.some((input) => isHtmlName((input instanceof File ? input : input.file).name));
  const together = given.length > 1 && hasPages ? { together: crypto.randomUUID() } : {};
  const added = given.map((input): UploadJob => {
    const { file, relPath } = input instanceof File ? { file: input, relPath: '' } : input;
    return {
      id: `up_${Date.now()}_${randomSuffix()}`,
      file: withGoodName(file),
      destPath: [base, ...foldersOf(file, relPath).map(fileNameLike)].join('/'),
      ...(intendedFolderPath === undefined ? {} : { intendedFolderPath }),
      ...together,
      status: 'pending',
      progress: 0,
      totalChunks: Math.ceil(file.size / CHUNK_SIZE),
      uploadedChunks: 0,
    };
  });
  jobs = [...jobs, ...added];
  tellOfUploads();
  return added;
}

export function removeUploads(removed: (job: UploadJob) => boolean): void {
  jobs = jobs.filter((job) => !removed(job));
  tellOfUploads();
}

function withGoodName(file: File): File {
  const name = fileNameLike(file.name);
  const { type, lastModified } = file;
  return name === file.name ? file : new File([file], name, { type, lastModified });
}

/** A folder that was picked is the destination itself; its own name is left out. */
function foldersOf(file: File, relPath: string): string[] {
  const given = segmentsOf(relPath);
  return given.length > 0 ? given.slice(0, -1) : segmentsOf(file.webkitRelativePath ?? '').slice(1, -1);
}

function randomSuffix(): string {
  return Math.random().toString(36).slice(2, 6).padEnd(4, '0');
}
