// The pictures, films and sounds that lie in the workspace already.
import type { MediaKind } from './media-uploads.ts';

export interface MediaLibraryItem {
  name: string;
  path: string;
  type: MediaKind;
}

/** Null when the workspace can't say. */
export async function listLibrary(kind: MediaKind): Promise<MediaLibraryItem[] | null> {
  try {
    const answer = (await window.veskarune.invoke('media:list', { prefix: '' })) as {
      success?: boolean;
      media?: MediaLibraryItem[];
    };
    return answer.success ? (answer.media ?? []).filter(({ type }) => type === kind) : null;
  } catch {
    return null;
  }
}
