// Downloads a model in pieces. Each is checked when it comes, and the whole before anything of it is used.
import { createHash, createHmac, type Hash, timingSafeEqual } from 'node:crypto';
import { createReadStream, existsSync } from 'node:fs';
import { type FileHandle, mkdir, open, rename, rm, writeFile } from 'node:fs/promises';
import type { DeviceModelEntry } from '#shared/device-ai/model-choice.ts';
import { fetchLinks, ModelDownloadError, type PackService, type PieceRange } from './links.ts';
import {
  archivePath,
  bytesOf,
  forgetParts,
  hasArchive,
  legacyPath,
  readParts,
  verifiedPath,
  writeParts,
} from './parts-record.ts';

export const PIECE_BYTES = 16 * 2 ** 20;
/** Links run out, so they are asked for a few at a time. */
const LINKS_AT_ONCE = 32;
const TRIES = 3;
/** So long nothing comes of a piece before it is asked for again. A slow connection may take its time. */
const QUIET_MS = 60_000;
const HASH_BLOCK = 4 * 2 ** 20;

export interface DownloadOptions {
  service: PackService;
  signal: AbortSignal;
  onProgress(received: number): void;
  /** The connection was lost and is tried again; false once it works. */
  onRetry?(isRetrying: boolean): void;
  /**
   * Size of a piece in bytes. The record of finished pieces is read and written with it, as their
   * numbers mean nothing without it.
   */
  piece?: number;
  quietMs?: number;
}

/** Gives the path of the whole and checked archive. Fails with a `ModelDownloadError`. */
export async function downloadModel(
  folder: string,
  model: DeviceModelEntry,
  { service, signal, onProgress, onRetry, piece = PIECE_BYTES, quietMs = QUIET_MS }: DownloadOptions,
): Promise<string> {
  const archive = archivePath(folder, model);
  if (hasArchive(folder, model)) return archive;
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const { done, legacyPrefix } = readParts(folder, model, piece);
  if (legacyPrefix > 0) {
    // An older file holds the archive from its beginning up to `legacyPrefix`. It is taken over,
    // but only whole pieces count: with 40 MiB and pieces of 16 MiB, 0 and 1 are done and the last
    // 8 MiB are fetched again.
    await rename(legacyPath(folder, model), archive);
    for (let at = 0; (at + 1) * piece <= legacyPrefix; at++) done.add(at);
  }
  // A record without its file is worth nothing.
  if (!existsSync(archive)) done.clear();
  const count = Math.ceil(model.bytes / piece);
  // `end` is included, as in the HTTP header Range. For a model of 40 MiB the third piece goes
  // from 33554432 to 41943039.
  const rangeOf = (at: number): PieceRange => ({
    start: at * piece,
    end: Math.min(model.bytes, (at + 1) * piece) - 1,
  });
  // 'r+' keeps the pieces that are there, while 'w+' would empty the file.
  const file = await open(archive, done.size > 0 ? 'r+' : 'w+', 0o600);
  try {
    onProgress(bytesOf(done, piece, model.bytes));
    while (done.size < count) {
      const missing = Array.from({ length: count }, (_, at) => at)
        .filter((at) => !done.has(at))
        .slice(0, LINKS_AT_ONCE);
      const offered = await fetchLinks(model, missing.map(rangeOf), service, signal);
      if (!offered) throw new ModelDownloadError('unavailable');
      const wanted = missing.flatMap((at) => {
        const { start, end } = rangeOf(at);
        const link = offered.links.find((one) => one.start === start && one.end === end);
        return link ? [{ at, link }] : [];
      });
      // Each round has to bring at least one usable link, or the loop would ask forever.
      if (wanted.length === 0) throw new ModelDownloadError('unavailable');
      for (const { at, link } of wanted) {
        await fetchPiece(file, link, offered.key, { signal, onRetry, quietMs });
        done.add(at);
        // Recorded only after the piece is written, so an interruption costs at most a piece that
        // is fetched again.
        await writeParts(folder, model, piece, done);
        onProgress(bytesOf(done, piece, model.bytes));
      }
    }
    await file.sync();
  } finally {
    await file.close();
  }
  const hash = createHash('sha256');
  // Reads the file back from the start, so pieces from earlier runs are checked as well.
  await hashFile(archive, hash, signal);
  if (hash.digest('hex') !== model.sha256) {
    // Nobody can tell which piece is wrong, so the record and the file both go and the next
    // download starts from nothing.
    forgetParts(folder, model);
    await rm(archive, { force: true });
    throw new ModelDownloadError('corrupt');
  }
  // Written before the record of pieces is forgotten, so that an end in between doesn't lose both.
  await writeFile(verifiedPath(folder, model), model.sha256, { mode: 0o600 });
  forgetParts(folder, model);
  return archive;
}

async function fetchPiece(
  file: FileHandle,
  { url, start, end }: PieceRange & { url: string },
  key: Buffer,
  { signal, onRetry, quietMs }: Pick<DownloadOptions, 'signal' | 'onRetry'> & { quietMs: number },
): Promise<void> {
  // Kind of the latest failure; after the last attempt it becomes the code of the error.
  let fault: 'network' | 'corrupt' = 'network';
  for (let attempt = 1; attempt <= TRIES; attempt++) {
    if (attempt > 1) onRetry?.(true);
    const quiet = new AbortController();
    const timer = setTimeout(() => quiet.abort(), quietMs);
    try {
      const answer = await fetch(url, {
        headers: { Range: `bytes=${start}-${end}` },
        redirect: 'error',
        signal: AbortSignal.any([signal, quiet.signal]),
      });
      if (!answer.ok) throw new Error(`piece ${answer.status}`);
      const parts: Uint8Array[] = [];
      for await (const part of answer.body ?? []) {
        // Each part that arrives restarts the wait, so the limit is on silence and not on the time
        // for the whole piece.
        timer.refresh();
        parts.push(part);
      }
      // The piece is held in memory until it is checked; nothing unchecked is written to the file.
      const bytes = Buffer.concat(parts);
      const signed = Buffer.from(answer.headers.get('X-LX-Piece') ?? '', 'hex');
      const own = createHmac('sha256', key).update(bytes).digest();
      fault = 'corrupt';
      // Lengths are compared first, because `timingSafeEqual` throws when they differ. A missing
      // header gives an empty buffer and fails here too.
      if (bytes.length === end - start + 1 && signed.length === own.length && timingSafeEqual(signed, own)) {
        await file.write(bytes, 0, bytes.length, start);
        if (attempt > 1) onRetry?.(false);
        return;
      }
    } catch (error) {
      // Both signals end the fetch alike. Only the caller's counts as cancelled; silence is a
      // network fault and is tried again.
      if (signal.aborted) throw new ModelDownloadError('cancelled');
      // Another attempt wouldn't make room, so a full disk ends the download at once.
      if ((error as NodeJS.ErrnoException).code === 'ENOSPC') throw new ModelDownloadError('space');
      fault = 'network';
    } finally {
      clearTimeout(timer);
    }
  }
  throw new ModelDownloadError(fault, 'piece');
}

/** Feeds the whole file into the hash. */
export async function hashFile(path: string, hash: Hash, signal?: AbortSignal): Promise<void> {
  try {
    // Read in blocks of 4 MiB, so that a large archive never lies in memory as a whole.
    for await (const block of createReadStream(path, { highWaterMark: HASH_BLOCK, signal })) hash.update(block);
  } catch (error) {
    throw signal?.aborted ? new ModelDownloadError('cancelled') : error;
  }
}
