/** Puts files beside the page, in the media folder that belongs to it. */
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { portableMediaUrl } from '#shared/page/media-references.ts';
import { askService } from '../../core/comments/service-access.ts';

/** Uploads one file and answers the address by which the page names it. */
export async function __uploadMediaFile(file: File): Promise<string> {
  const content = (await readAsDataUrl(file)).replace(/^[^,]*,/, '');
  const key = `${__currentMediaFolder()}/media/${Date.now()}-${file.name}`;
  // As the page names it now: both may have another folder when it has arrived.
  const address = portableMediaUrl(location.origin + mediaRawUrl(key), location.href);
  const answer = await askService('POST', `${location.origin}/api/v1/media/upload`, {
    key,
    content,
    contentType: file.type || 'application/octet-stream',
    page: currentPage(location.pathname) ?? undefined,
  });
  if (!answer.ok) throw new Error(`upload failed (${answer.status})`);
  return address;
}

/** The folder of the page that is open, as a key of its workspace. */
export function __currentMediaFolder(path = location.pathname): string {
  const key = currentPage(path);
  if (key === null) return NO_FOLDER;
  const cut = key.lastIndexOf('/');
  return (cut < 0 ? key : key.slice(0, cut)) || NO_FOLDER;
}

function currentPage(path: string): string | null {
  const page = /\/api\/v1\/(?:files|preview)\/(.+)/.exec(path)?.[1];
  if (!page) return null;
  const segments = page.split('/').map((segment) => {
    try {
      return decodeURIComponent(segment);
    } catch {
      return segment;
    }
  });
  return segments.join('/').replace(/^\/+/, '');
}

export function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(new Error('Failed to read file'));
    reader.readAsDataURL(file);
  });
}

const NO_FOLDER = 'projects';
