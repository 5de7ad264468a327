// Stores a picture, film or sound beside the page that it is for, and answers the address for the page.
import { mediaRawUrl } from '#shared/files/media-address.ts';

export type MediaKind = 'image' | 'video' | 'audio';

/** Up to the last "/"; "projects" when no file is open. */
export function folderOfPage(filePath: string | undefined): string {
  return filePath === undefined ? 'projects' : filePath.slice(0, Math.max(0, filePath.lastIndexOf('/')));
}

export async function storeMedia(kind: MediaKind, file: File, filePath: string | undefined): Promise<string> {
  const folder = folderOfPage(filePath);
  // It may be there already.
  await window.veskarune.createFolder(folder, 'media').catch(() => null);
  const name = `${Date.now()}-${file.name}`;
  if (kind === 'image') return mediaRawUrl(await throughQueue(file, name, `${folder}/media`));
  const { uploadMediaAuto } = await import('../../drive/uploads/media-upload.ts');
  const { key } = await uploadMediaAuto(file, `${folder}/media/${name}`, file.type);
  return mediaRawUrl(key);
}

/** Where the picture lies in the end: the queue gives it another name when its own is taken. */
async function throughQueue(file: File, name: string, folder: string): Promise<string> {
  const [{ queueUploads }, { subscribeToUploads }, { landedPath }] = await Promise.all([
    import('../../drive/uploads/upload-queue.ts'),
    import('../../drive/uploads/upload-jobs.ts'),
    import('../../drive/uploads/upload-file.ts'),
  ]);
  const [job] = queueUploads([new File([file], name, { type: file.type })], folder);
  return new Promise((resolve, reject) => {
    const look = () => {
      if (job!.status === 'complete') resolve(landedPath(job!));
      else if (job!.status === 'error' || job!.status === 'stopped')
        reject(new Error(job!.error ?? job!.status));
      else return;
      end();
    };
    const end = subscribeToUploads(look);
    look();
  });
}
