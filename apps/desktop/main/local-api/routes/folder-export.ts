// A folder as one zip file. It is packed while it is sent, so a large one never lies in memory.
import { createReadStream } from 'node:fs';
import { open } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { PARTLY_HEADER } from '#shared/files/folder-export.ts';
import { baseName } from '#shared/files/local-key.ts';
import { type ItemBelow, itemsBelow } from '../../workspace/items-below.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { placeAfter } from '../../workspace/moved-items.ts';
import { errorAnswer, type LocalApiAnswer, notFound } from '../answers.ts';
import { type ApiCall, decoded } from '../api-call.ts';
import { whereItIs } from '../when-followed.ts';

const PLACE = /^\/workspaces\/_\/folders\/([^/]+)\/export$/;
/** What the zip format can count. The margin is for its own records. */
const MOST_ITEMS = 65_534;
const MOST_BYTES = 4_000_000_000;
/** These are packed already. */
const PACKED = /\.(?:jpe?g|png|gif|webp|avif|mp[34]|m4a|mov|webm|ogg|woff2?|zip|gz|docx|xlsx|pptx)$/i;

/** Null for a request that is about something else. */
export async function answerFolderExport(store: LocalStore, call: ApiCall): Promise<LocalApiAnswer | null> {
  const key = call.method === 'GET' && PLACE.exec(call.path)?.[1];
  if (!key) return null;
  const named = store.relOf(decoded(key));
  if ((await store.stat(named))?.type !== 'folder') return notFound();
  const { folder, items, leftOut } = await whereItIs(store, store.following(named), async (now) => {
    let unread = 0;
    const count = (more: number) => {
      unread += more;
    };
    const found = await readable(store, await itemsBelow(store, now, count), () => count(1));
    return { folder: now, items: found, leftOut: unread };
  });
  if (items.length > MOST_ITEMS || items.reduce((sum, { size }) => sum + size, 0) > MOST_BYTES) {
    return errorAnswer(413, 'This folder is too large for one zip file');
  }
  const bytes = Readable.from(zipped(store, folder, items), { objectMode: false });
  return {
    status: 200,
    headers: {
      'Content-Type': 'application/zip',
      'Cache-Control': 'no-store',
      ...(leftOut && { [PARTLY_HEADER]: String(leftOut) }),
    },
    body: Readable.toWeb(bytes) as ReadableStream<Uint8Array<ArrayBuffer>>,
  };
}

/** One file that may not be read would end the whole zip. */
async function readable(store: LocalStore, items: ItemBelow[], onClosed: () => void): Promise<ItemBelow[]> {
  const found: ItemBelow[] = [];
  for (const item of items) {
    const file = item.isFolder ? null : await store.fileAt(item.rel);
    const isOpen = !file || (await canRead(file.path));
    if (isOpen) found.push(item);
    else onClosed();
  }
  return found;
}

async function canRead(path: string): Promise<boolean> {
  const file = await open(path).catch(() => null);
  await file?.close();
  return file !== null;
}

/** Unpacked, it is the folder under its own name. */
function zipped(store: LocalStore, folder: string, items: ItemBelow[]): AsyncGenerator<Uint8Array> {
  // It may get another name while it is sent.
  const moves = store.movesFromNow();
  return packed(folder, items, (rel) => store.fileAt(placeAfter(rel, moves())));
}

async function* packed(
  folder: string,
  items: ItemBelow[],
  fileAt: LocalStore['fileAt'],
): AsyncGenerator<Uint8Array> {
  const { Zip, ZipDeflate, ZipPassThrough } = await import('fflate');
  const ready: Uint8Array[] = [];
  const zip = new Zip((error, chunk) => {
    if (error) throw error;
    ready.push(chunk);
  });
  const above = folder.length - baseName(folder).length;
  for (const { rel, isFolder } of items) {
    const name = rel.slice(above) + (isFolder ? '/' : '');
    const entry = isFolder || PACKED.test(name) ? new ZipPassThrough(name) : new ZipDeflate(name);
    const file = isFolder ? null : await fileAt(rel);
    entry.mtime = zipTime(file?.facts.mtimeMs ?? Date.now());
    zip.add(entry);
    for await (const chunk of file ? createReadStream(file.path) : []) {
      entry.push(chunk);
      yield* ready.splice(0);
    }
    entry.push(new Uint8Array(), true);
  }
  zip.end();
  yield* ready;
}

/** The format knows no other years. */
function zipTime(time: number): number {
  return Math.min(Math.max(time, Date.UTC(1980, 0, 2)), Date.UTC(2099, 11, 30));
}
