// Files and links that wait for the request they belong to, or for a workspace to lie in. What can't be moved there stays
// held, for the next time.
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';
import { importMaterialFromUrl } from './materials.ts';
import { noteFiles, noteLinks } from './note-attached.ts';
import { uploadMaterial } from './upload-material.ts';

export type HeldItem = { name: string; size: number } & (
  | { kind: 'file'; file: File }
  | { kind: 'link'; url: string }
);

export interface UploadProgress {
  name: string;
  /** Counted from 1. */
  fileIndex: number;
  fileCount: number;
  chunkIndex: number;
  totalChunks: number;
}

const held = createStore<readonly HeldItem[]>([]);
/** Null while nothing is moved. */
export const heldProgress = createStore<UploadProgress | null>(null);
const log = createLogger('materials');
/** What each item has become, by the material's id. */
const uploaded = new Map<string, { item: HeldItem; wsSlug: string }>();

export const getHeldItems = held.get;
export const subscribeHeld = held.subscribe;

export function holdFiles(files: readonly File[]): void {
  noteFiles(files);
  held.update((now) => [
    ...now,
    ...files.map((file) => ({ kind: 'file', file, name: file.name, size: file.size }) as const),
  ]);
}

export function holdLinks(urls: readonly string[]): void {
  const known = new Set(held.get().map(({ name }) => name));
  const added = urls.filter((url) => !known.has(url));
  noteLinks(added);
  held.update((now) => [...now, ...added.map((url) => ({ kind: 'link', url, name: url, size: 0 }) as const)]);
}

export function dropHeld(item?: HeldItem): void {
  held.update((now) => (item ? now.filter((one) => one !== item) : now.length ? [] : now));
}

/**
 * For a request that didn't go: those of its materials that were held wait for the next one, and aren't uploaded again.
 * Answers the others.
 */
export function holdAgain(materialIds: readonly string[]): string[] {
  const items = materialIds.flatMap((id) => uploaded.get(id)?.item ?? []);
  if (items.length) held.update((now) => [...items.filter((item) => !now.includes(item)), ...now]);
  return materialIds.filter((id) => !uploaded.has(id));
}

export interface Flushed {
  /** Of the materials that were made. */
  ids: string[];
  failed: number;
}

let running: Promise<Flushed> | null = null;

/** Puts all that is held into the workspace. Whoever asks meanwhile gets the same answer. */
export function flushHeldMaterials(wsSlug: string): Promise<Flushed> {
  if (running) return running;
  if (!wsSlug || !held.get().length) return Promise.resolve({ ids: [], failed: 0 });
  running = flush(wsSlug).finally(() => {
    running = null;
  });
  return running;
}

async function flush(wsSlug: string): Promise<Flushed> {
  const items = held.get();
  held.set([]);
  const ids: string[] = [];
  const failed: HeldItem[] = [];
  for (const [index, item] of items.entries()) {
    const about = { name: item.name, fileIndex: index + 1, fileCount: items.length };
    const tell = (chunkIndex: number, totalChunks: number) =>
      heldProgress.set({ ...about, chunkIndex, totalChunks });
    const known = [...uploaded].find(([, one]) => one.item === item && one.wsSlug === wsSlug);
    if (known) {
      ids.push(known[0]);
      continue;
    }
    tell(0, 1);
    try {
      const { materialId } =
        item.kind === 'file'
          ? await uploadMaterial(item.file, { wsSlug }, tell)
          : await importMaterialFromUrl(item.url, wsSlug);
      if (!materialId) throw new Error('no id');
      ids.push(materialId);
      uploaded.set(materialId, { item, wsSlug });
    } catch {
      log.warn('[flush] item upload failed', { kind: item.kind, size: item.size });
      failed.push(item);
    }
  }
  heldProgress.set(null);
  if (failed.length) held.update((now) => [...failed, ...now]);
  log.debug('[flush] done', wsSlug, ids.length, failed.length);
  return { ids, failed: failed.length };
}
