// Brings a file of the person's, or a picture from the web, into the workspace. No file takes the place of another one.
import { leafOf } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { uploadInPieces, uploadMediaAuto } from '../../drive/uploads/media-upload.ts';
import type { GalleryMedia, MediaItem } from './media-item.ts';

export interface UploadState {
  isUploading: boolean;
  error: string;
  /** What the person can try again. */
  retry: File | null;
}

export interface UploadHost {
  mediaType: GalleryMedia;
  /** A folder, or the workspace's slug. */
  destination: string;
  fetchPicture(link: string): Promise<File>;
  onUploaded(item: MediaItem): void;
  /** A picture from the web was taken in, or couldn't be. */
  onImported(): void;
}

const NOTHING: UploadState = { isUploading: false, error: '', retry: null };
const log = createLogger('media-gallery');

export function mediaUpload({ mediaType, destination, fetchPicture, onUploaded, onImported }: UploadHost) {
  const state = createStore<UploadState>(NOTHING);
  const failed = (error: unknown, otherwise: string, retry: File | null) =>
    state.set({ isUploading: false, error: readable(error) || otherwise, retry });

  async function doUpload(file: File): Promise<void> {
    trackFeature('media.upload', { variant: mediaType });
    state.set({ ...NOTHING, isUploading: true });
    try {
      const key = await storeMedia(file, destination);
      const url = mediaRawUrl(key);
      const still = mediaType === 'image' ? { thumbnailUrl: url } : {};
      onUploaded({ type: mediaType, url, ...still, title: leafOf(key) || file.name, origin: 'workspace' });
      state.set(NOTHING);
    } catch (error) {
      log.warn('[upload] failed', String(error).slice(0, 120));
      failed(error, t('mediaGallery.uploadFailed'), file);
    }
  }

  return {
    state,
    doUpload,
    async importFromUrl(link: string): Promise<void> {
      if (state.get().isUploading) return;
      state.set({ ...NOTHING, isUploading: true });
      try {
        const file = await fetchPicture(link);
        await doUpload(file);
        onImported();
      } catch (error) {
        log.warn('[import-url] failed', String(error).slice(0, 120));
        failed(error, t('mediaGallery.importUrlFailed'), null);
      }
    },
    forgetProblem: () => state.update((now) => (now.isUploading ? now : NOTHING)),
  };
}

/** Answers the key that the file got. */
export async function storeMedia(file: File, destination: string, now = Date.now()): Promise<string> {
  const folder = destination.replace(/\/+$/, '');
  if (!folder.includes('/') && !isLocalContext()) {
    // In pieces a file gets a free name.
    return (await uploadInPieces(file, `${folder}/${file.name}`, file.type)).key;
  }
  await window.veskarune.createFolder(folder, 'media').catch(() => null);
  return (await uploadMediaAuto(file, `${folder}/media/${now}-${file.name}`, file.type)).key;
}

/** What a person can do something with. */
function readable(error: unknown): string {
  const message = error instanceof Error ? error.message.trim() : '';
  return message.startsWith('API error') || message === 'Failed to fetch' ? '' : message;
}
