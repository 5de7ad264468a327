// The doors to the upload dialog: a menu, or files that were dropped on the drive.

import { openOverlay } from '../../../core/overlays/open-overlays.ts';
import { folderLater } from '../../../drive/uploads/moving-folders.ts';
import { type DroppedFiles, readDrop } from '../../../drive/uploads/upload-drop.ts';
import { guardOfflineMutation } from '../offline-guard.ts';

export interface UploadRequest {
  /** The folder that the files go into; the workspace's slug for its top. */
  folder: string;
  dropped?: DroppedFiles;
}

export function askForUpload(folder: string): void {
  if (!guardOfflineMutation()) openOverlay('upload', { folder } satisfies UploadRequest);
}

/** Call it while the drop is being handled. */
export async function onDropFiles(folder: string, drop: DataTransfer): Promise<void> {
  if (guardOfflineMutation()) return;
  const folderNow = folderLater(folder);
  const dropped = await readDrop(drop);
  if (dropped.files.length + dropped.emptyFolders.length === 0) return;
  openOverlay('upload', { folder: folderNow(), dropped } satisfies UploadRequest);
}
