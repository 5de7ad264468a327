// Hands out found files by a link. Fails with "TOO_BIG" when a link can't carry one of them.
import { LINK_LIMITS } from '#shared/crypto/link/link-key.ts';
import { openPhotoLink } from './opening.ts';
import { fileSources } from './sources.ts';

export interface LinkedFile {
  file: Blob;
  name: string;
  type: string;
}

export function openFileLink(files: readonly LinkedFile[]): void {
  if (files.some(({ file }) => file.size > LINK_LIMITS.fileBytesMax))
    throw Object.assign(new Error('too big'), { code: 'TOO_BIG' });
  const sources = files.map(({ file, name, type }) => ({
    name,
    type,
    size: file.size,
    bytes: async () => file,
  }));
  openPhotoLink(fileSources(sources), files.length === 1 ? files[0]!.name : '');
}
