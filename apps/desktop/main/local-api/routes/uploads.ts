// Files on their way into the workspace: a picture or sound of a page in one request, and any file in pieces, which
// can be sent again and go on after a break.
import { randomBytes } from 'node:crypto';
import { mkdir, open, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { baseName, checkName, parentRel } from '#shared/files/local-key.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { PieceRoutes, UploadRoutes } from '#shared/service/files.ts';
import { POSTS_MEDIA } from '#shared/service/posts.ts';
import { findInside } from '../../files/inside-folder.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { failure, frameRefusal, json, LocalHttpError } from '../answers.ts';
import { byNames, type RouteTable, type TableFor } from '../api-call.ts';
import { refuseWithoutFolder, wishedFolder } from '../folder-wish.ts';
import { refuseUnseen } from '../seen-file.ts';
import { whenFollowed } from '../when-followed.ts';

export const MAX_UPLOAD_BYTES = 64 * 1024 * 1024;

/** Called when a new file is there, which may be a copy of a page; `together` names what is uploaded at once. It never fails. */
type Arrived = (rel: string, together?: string) => Promise<void>;

export function uploadRoutes(store: LocalStore, arrived?: Arrived): RouteTable {
  return { ...wholeUpload(store), ...uploadInPieces(store, arrived) };
}

function wholeUpload(store: LocalStore): TableFor<UploadRoutes> {
  return {
    async 'POST /media/upload'(call) {
      const { frame } = call;
      const { key, content, page, within, replaces } = call.json();
      const rel = await besidePage(store, store.relOf(key), page);
      const folder = parentRel(rel);
      const madeByApp = !frame && /\.(?:png|jpe?g|webp|m4a)$/i.test(rel);
      if (!madeByApp && !['media', POSTS_MEDIA].includes(baseName(folder))) return failure(400, 'invalid_path');
      if (frame && folder !== (frame.folderRel ? `${frame.folderRel}/media` : 'media')) return frameRefusal();
      if (isHtmlName(rel)) return failure(400, 'invalid_media');
      if (typeof content !== 'string' || !content) return failure(400, 'empty_file');
      if (content.length > Math.ceil((MAX_UPLOAD_BYTES * 4) / 3) + 4) return failure(400, 'too_large');
      await store.write(rel, Buffer.from(content, 'base64'), '', {
        within: wishedFolder(store, rel, within),
        guard: () => refuseUnseen(findInside(store.root, rel).facts, replaces),
      });
      return json(200, { success: true, key: store.keyOf(rel), url: mediaRawUrl(store.keyOf(rel)) });
    },
  };
}

/** A page may get another name while a file for it is on its way: that comes to lie beside it all the same. */
async function besidePage(store: LocalStore, rel: string, page: unknown): Promise<string> {
  if (typeof page !== 'string') return rel;
  const [folder, before] = [parentRel(rel), store.relOf(page)];
  if (parentRel(folder) !== parentRel(before) || (await store.exists(before))) return rel;
  const now = await store.placeNow(before);
  return now === null ? rel : [parentRel(now), baseName(folder), baseName(rel)].filter(Boolean).join('/');
}

interface Upload {
  /** Where the folder is now: it may get another name while the pieces arrive. */
  folder: () => string;
  fileName: string;
  totalSize: number;
  /** The file takes the place of one that has its name. Otherwise it gets a free name. */
  replace: boolean;
  together?: string | undefined;
  /** Holds one file for each piece, named by its number. */
  pieces: string;
  /** Where the file has landed. Asking a second time, after a lost answer, makes no second file. */
  landed?: Promise<string>;
}

function uploadInPieces(store: LocalStore, arrived?: Arrived): RouteTable {
  const uploads = new Map<string, Upload>();

  function known(id: string): Upload {
    const upload = uploads.get(id);
    if (!upload) throw new LocalHttpError(404, 'This upload is not known any more');
    return upload;
  }

  return byNames<PieceRoutes>({
    async 'POST /uploads/init'(call) {
      const { destPath, fileName, totalSize, replace, within, together: named } = call.json();
      const folder = store.following(store.relOf(destPath));
      await refuseWithoutFolder(store, store.relOf(destPath), within);
      const name = checkName(fileName, store.rules);
      if (!Number.isSafeInteger(totalSize) || Number(totalSize) < 0)
        throw new LocalHttpError(400, 'The size of this file is missing');
      const id = randomBytes(16).toString('hex');
      const pieces = await store.appPath('uploads', id);
      await removeAbandoned(dirname(pieces));
      await mkdir(pieces);
      const together = /^[\w-]{1,64}$/.exec(String(named ?? ''))?.[0];
      const wish = { fileName: name, totalSize: Number(totalSize), replace: replace === true, together };
      uploads.set(id, { ...wish, folder, pieces });
      return json(200, { uploadId: id });
    },

    async 'POST /uploads/:upload/chunk'(call, { upload: id }) {
      if (!isOwnId(id)) return null;
      const upload = known(id);
      const { chunkIndex, data } = call.json();
      if (!Number.isSafeInteger(chunkIndex) || Number(chunkIndex) < 0 || typeof data !== 'string') {
        throw new LocalHttpError(400, 'This piece of the file is not readable');
      }
      await writeFile(join(upload.pieces, String(chunkIndex)), data, 'base64');
      return json(200, { success: true });
    },

    async 'POST /uploads/:upload/complete'(call, { upload: id }) {
      if (!isOwnId(id)) return null;
      const upload = known(id);
      upload.landed ??= land(store, upload, call.json().replaces).then(async (rel) => {
        if (!upload.replace) await arrived?.(rel, upload.together);
        return rel;
      });
      upload.landed.catch(() => (upload.landed = undefined));
      return json(200, { success: true, filePath: store.keyOf(await upload.landed) });
    },

    async 'GET /uploads/:upload/status'(_call, { upload: id }) {
      return isOwnId(id) ? json(200, { uploadedIndices: await piecesOf(known(id)) }) : null;
    },

    async 'DELETE /uploads/:upload'(_call, { upload: id }) {
      if (!isOwnId(id)) return null;
      await rm(known(id).pieces, { recursive: true, force: true });
      uploads.delete(id);
      return json(200, { success: true });
    },
  });
}

/** Other uploads, such as those of chats, have ids of another form. */
function isOwnId(id: string): boolean {
  return /^[0-9a-f]{32}$/.test(id);
}

async function piecesOf({ pieces }: Upload): Promise<number[]> {
  const names = await readdir(pieces).catch(() => []);
  return names
    .filter((name) => /^\d+$/.test(name))
    .map(Number)
    .sort((a, b) => a - b);
}

/** Puts the file together out of sight and moves it to its place in one step. */
async function land(store: LocalStore, upload: Upload, replaces: unknown): Promise<string> {
  const whole = join(upload.pieces, 'whole');
  const file = await open(whole, 'w');
  let size = 0;
  try {
    for (const [position, index] of (await piecesOf(upload)).entries()) {
      if (index !== position) break;
      const piece = await readFile(join(upload.pieces, String(index)));
      await file.writeFile(piece);
      size += piece.length;
    }
    await file.sync();
  } finally {
    await file.close();
  }
  if (size !== upload.totalSize) throw new LocalHttpError(409, 'Some pieces of this file have not arrived');
  const rel = await store.takeIn(whole, upload.folder(), upload.fileName, {
    replace: upload.replace,
    mayReplace: (facts) => refuseUnseen(facts, replaces),
  });
  await rm(upload.pieces, { recursive: true, force: true });
  return whenFollowed(store, rel);
}

/** What a stopped program has left behind. */
async function removeAbandoned(folder: string): Promise<void> {
  for (const name of await readdir(folder)) {
    const facts = await stat(join(folder, name)).catch(() => null);
    if (facts && Date.now() - facts.mtimeMs > ABANDONED_AFTER_MS) {
      await rm(join(folder, name), { recursive: true, force: true });
    }
  }
}

const ABANDONED_AFTER_MS = 24 * 60 * 60_000;
