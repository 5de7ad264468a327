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
import { heldProgress } from './held.ts';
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
  /** Nothing is shown or told any more, but of what belongs to a request that was sent. */
  close(): void;
}

const log = createLogger('materials');

/** What was added to a request, until it can be used. */
interface Coming {
  name: string;
  /** Null when it doesn't get there. */
  id: Promise<string | null>;
  /** The same, once it is there. */
  material?: string;
  /** Nobody waits for it any more. */
  dropped: AbortController;
  /** The request has been sent: where the material goes then, once. */
  attach?(id: string): void;
}

const coming = new Set<Coming>();

/** The request is sent: what is still on its way belongs to it, also when the screen is left that it was added on. */
export function sendComing(attach: (id: string) => void): void {
  for (const one of coming) one.attach ??= attach;
}

/**
 * Settles when all that belongs to a sent request is attached to it; the service reads it later. Null when nothing is on its
 * way.
 */
export function attachComing(): Promise<void> | null {
  const sent = [...coming].filter(({ attach }) => attach);
  return sent.length ? attachInTurn(sent) : null;
}

async function attachInTurn(sent: readonly Coming[]): Promise<void> {
  try {
    for (const [index, one] of sent.entries()) {
      const at = { fileIndex: index + 1, fileCount: sent.length, chunkIndex: 0, totalChunks: 1 };
      heldProgress.set({ name: one.name, ...at });
      const id = await one.id;
      if (id && coming.delete(one)) one.attach?.(id);
    }
  } finally {
    heldProgress.set(null);
  }
}

/** `onReady` hears of each material that was added here and can be used now. */
export function watchMaterials(place: MaterialPlace, onReady: (id: string) => void): MaterialWatch {
  const materials = createStore<readonly WatchedMaterial[]>([]);
  const followed = new Set<string>();
  const closing = new AbortController();
  const mine = new Set<Coming>();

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

  const settle = (one: Coming, id: string, status: MaterialStatus, failure: string) => {
    followed.delete(id);
    change(id, { isFollowed: false });
    const isAttached = !coming.delete(one);
    if (status === 'READY') {
      if (!isAttached) (one.attach ?? onReady)(id);
      void reload();
    } else if (status === 'BLOCKED') showToast(t('materials.blockedTooltip'), { kind: 'warning' });
    else showToast(failure, { kind: 'error', code: 'upload_failed' });
  };
  const follow = async (one: Coming, id: string) => {
    followed.add(id);
    const end = await followJob<{ status: MaterialStatus }, MaterialStatus>({
      firstMs: POLL_INTERVAL_MS,
      everyMs: POLL_INTERVAL_MS,
      signal: one.dropped.signal,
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
    if (end) settle(one, id, end, t('materials.uploadFailed'));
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
    const arrived = Promise.withResolvers<string | null>();
    const one: Coming = {
      name: about.originalFileName,
      id: arrived.promise,
      dropped: new AbortController(),
    };
    const { signal } = one.dropped;
    coming.add(one);
    mine.add(one);
    try {
      const { materialId: id, status = 'PENDING' } = await send();
      if (signal.aborted) return;
      if (!id) throw new Error(t('materials.uploadFailed'));
      one.material = id;
      change(placeholder, { id, status });
      if (!isSettled(status)) void follow(one, id);
      else settle(one, id, status, t('materials.unsupportedType', { name: about.originalFileName }));
      arrived.resolve(id);
    } catch (error) {
      coming.delete(one);
      if (signal.aborted) return;
      log.warn('[import-url] failed');
      drop(placeholder);
      showToast((error as Error).message || t('materials.uploadFailed'), {
        kind: 'error',
        code: 'upload_failed',
      });
    } finally {
      arrived.resolve(null);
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
        for (const one of mine) if (one.material === id) leaveOut(one);
      } catch (error) {
        showToast((error as Error).message, { kind: 'error' });
      }
    },
    close() {
      closing.abort();
      for (const one of mine) if (!one.attach) leaveOut(one);
    },
  };
}

/** No request takes it along. */
function leaveOut(one: Coming): void {
  one.dropped.abort();
  coming.delete(one);
}

const ON_THE_WAY = 'temp-';
