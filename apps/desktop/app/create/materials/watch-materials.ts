// The materials of one workspace while they are on screen: what is added shows at once, and is followed until the service is
// done with it.

import {
  type GroundingMaterial,
  isSettled,
  type MaterialAnswer,
  type MaterialStatus,
} from '#shared/service/materials.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { createStore, type Store } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { deleteMaterial, getMaterialStatus, importMaterialFromUrl, listMaterials } from './materials.ts';
import { type MaterialPlace, uploadMaterial } from './upload-material.ts';

export const POLL_INTERVAL_MS = 1500;
/** After so many failed questions in a row, nobody knows what has become of a material. */
const MOST_FAILED_READS = 3;

export interface WatchedMaterial extends GroundingMaterial {
  /** It was added here, and the service isn't done with it. */
  isFollowed?: boolean;
}

export interface MaterialWatch {
  materials: Store<readonly WatchedMaterial[]>;
  reload(): Promise<void>;
  addFiles(files: readonly File[]): void;
  addLinks(urls: readonly string[]): void;
  remove(id: string): Promise<void>;
  /** Nothing is shown or told any more. */
  close(): void;
}

const log = createLogger('materials');

/** `onReady` hears of each material that was added here and can be used now. */
export function watchMaterials(place: MaterialPlace, onReady: (id: string) => void): MaterialWatch {
  const materials = createStore<readonly WatchedMaterial[]>([]);
  const followed = new Set<string>();
  const closing = new AbortController();

  const change = (id: string, to: Partial<WatchedMaterial>) =>
    materials.update((all) => all.map((one) => (one.id === id ? { ...one, ...to } : one)));
  const drop = (id: string) => materials.update((all) => all.filter((one) => one.id !== id));
  const reload = async () => {
    const listed = await listMaterials(place.wsSlug).catch(() => null);
    if (closing.signal.aborted || !listed) return;
    materials.update((all) => [
      ...all.filter(({ id }) => id.startsWith(ON_THE_WAY)),
      ...listed.map((one) => ({ ...one, isFollowed: followed.has(one.id) })),
    ]);
  };

  const settle = (id: string, status: MaterialStatus, failure: string) => {
    followed.delete(id);
    change(id, { isFollowed: false });
    if (status === 'READY') {
      onReady(id);
      void reload();
    } else if (status === 'BLOCKED') showToast(t('materials.blockedTooltip'), { kind: 'warning' });
    else showToast(failure, { kind: 'error', code: 'upload_failed' });
  };
  const follow = async (id: string) => {
    followed.add(id);
    const end = await followJob<{ status: MaterialStatus }, MaterialStatus>({
      firstMs: POLL_INTERVAL_MS,
      everyMs: POLL_INTERVAL_MS,
      signal: closing.signal,
      ask: () => getMaterialStatus(id),
      hear({ status }) {
        change(id, { status });
        return isSettled(status) ? status : undefined;
      },
      missed(_, { misses }) {
        if (misses < MOST_FAILED_READS) return undefined;
        log.warn('[poll] status failed', id.slice(0, 8));
        change(id, { status: 'FAILED' });
        return 'FAILED';
      },
    });
    if (end) settle(id, end, t('materials.uploadFailed'));
  };

  const add = async (
    about: Pick<GroundingMaterial, 'originalFileName' | 'mimeType' | 'sizeBytes'>,
    send: () => Promise<MaterialAnswer>,
  ) => {
    const chance = Math.random().toString(36).slice(2, 7).padEnd(5, '0');
    const placeholder = `${ON_THE_WAY}${Date.now()}-${chance}`;
    const now = { status: 'PENDING', createdAt: new Date().toISOString() } as const;
    const row = {
      ...about,
      ...now,
      id: placeholder,
      isFollowed: true,
      permissions: { delete: true, use: true },
    };
    materials.update((all) => [row, ...all]);
    try {
      const { materialId: id, status = 'PENDING' } = await send();
      if (closing.signal.aborted) return;
      if (!id) throw new Error(t('materials.uploadFailed'));
      change(placeholder, { id, status });
      if (!isSettled(status)) void follow(id);
      else settle(id, status, t('materials.unsupportedType', { name: about.originalFileName }));
    } catch (error) {
      if (closing.signal.aborted) return;
      log.warn('[import-url] failed');
      drop(placeholder);
      showToast((error as Error).message || t('materials.uploadFailed'), {
        kind: 'error',
        code: 'upload_failed',
      });
    }
  };

  return {
    materials,
    reload,
    addFiles(files) {
      for (const file of files) {
        const about = { originalFileName: file.name, mimeType: file.type, sizeBytes: file.size };
        void add(about, () => uploadMaterial(file, place));
      }
    },
    addLinks(urls) {
      for (const url of urls) {
        const about = { originalFileName: url, mimeType: 'text/html', sizeBytes: 0 };
        void add(about, () => importMaterialFromUrl(url, place.wsSlug, place.folderPath));
      }
    },
    async remove(id) {
      try {
        await deleteMaterial(id);
        drop(id);
      } catch (error) {
        showToast((error as Error).message, { kind: 'error' });
      }
    },
    close: () => closing.abort(),
  };
}

const ON_THE_WAY = 'temp-';
