// Reads an uploaded file in the form in which folder sync remembers it.

import { isTextFile } from '#shared/files/folder-sync.ts';
import { base64Of } from '../../../core/host/file-text.ts';
import { CHUNK_SIZE } from '../upload-jobs.ts';

export interface UploadedFileRecord {
  /** Below the uploaded folder. */
  relPath: string;
  /** Text, or the bytes in base64; empty for a large file that is no text. */
  content: string;
  isText: boolean;
  size: number;
}

export async function readForUpload(file: File, relPath: string): Promise<UploadedFileRecord> {
  const isText = isTextFile(relPath);
  const { size } = file;
  if (isText) return { relPath, content: await file.text(), isText, size };
  const content = size > CHUNK_SIZE ? '' : await base64Of(file);
  return { relPath, content, isText, size };
}
