// Hands out a found file by a link. Fails with "TOO_BIG" when a link can't carry it.
import { LINK_LIMITS } from '#shared/crypto/link/link-key.ts';
import { openPhotoLink } from './opening.ts';
import { fileSources } from './sources.ts';

export function openFileLink({ file, name, type }: { file: Blob; name: string; type: string }): void {
  if (file.size > LINK_LIMITS.fileBytesMax) throw Object.assign(new Error('too big'), { code: 'TOO_BIG' });
  openPhotoLink(fileSources([{ name, type, size: file.size, bytes: async () => file }]), name);
}
