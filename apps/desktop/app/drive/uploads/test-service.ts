// A service for tests, in memory, at the end of a bad line: by a plan it loses requests and answers, handles requests
// twice, answers late, and refuses some files. Once a file has landed, it has forgotten the upload.
import { pause } from '../../core/pause.ts';

/**
 * `lost` and `busy` strike before the request is handled and leave the service unchanged;
 * `answer-lost` strikes afterwards, so the sender sees a failure although the work was done.
 */
export type LineFault = 'lost' | 'answer-lost' | 'twice' | 'late' | 'busy' | 'none';

export interface TestService {
  /**
   * The very map that `fetch` reads and writes, keyed by path in the drive: a test can lay files
   * in it beforehand.
   */
  files: Map<string, Uint8Array>;
  fetch: typeof fetch;
  /** As after a new start: of unfinished uploads, nothing is left. */
  forgetUploads(): void;
}

interface Held {
  destPath: string;
  fileName: string;
  totalSize: number;
  pieces: Map<number, Uint8Array>;
}

/** `fault` is asked before each request. A file for which `refusal` has a text is not taken. */
export function testService(
  fault: (request: string) => LineFault,
  refusal: (fileName: string) => string | null = () => null,
): TestService {
  const files = new Map<string, Uint8Array>();
  const uploads = new Map<string, Held>();
  let nextId = 1;

  // Splits a path like `/x/7/chunk` into route, upload id and step. In place of an id, `init`
  // opens an upload.
  const handle = (method: string, path: string, body: string): Response => {
    const [, route, id = '', step] = path.split('/');
    if (route === 'media') {
      const bytes = files.get(decodeURIComponent(path.slice('/media/raw/'.length)));
      return new Response(bytes?.slice() ?? null, { status: bytes ? 200 : 404 });
    }
    if (route === 'dirs') return Response.json({ tree: childrenOf(files, decodeURIComponent(path.slice(6))) });
    if (id === 'init') {
      const wish = JSON.parse(body);
      const message = refusal(wish.fileName);
      if (message) return Response.json({ message: [message] }, { status: 400 });
      uploads.set(String(nextId), { ...wish, pieces: new Map() });
      return Response.json({ uploadId: String(nextId++) });
    }
    const held = uploads.get(id);
    if (!held) return Response.json({ message: 'Unknown upload' }, { status: 404 });
    if (step === 'chunk') {
      const { chunkIndex, data } = JSON.parse(body);
      // Kept by index, so a piece that is sent twice replaces itself.
      held.pieces.set(chunkIndex, Uint8Array.fromBase64(data));
    } else if (step === 'status') return Response.json({ uploadedIndices: [...held.pieces.keys()] });
    else if (method === 'DELETE') uploads.delete(id);
    else {
      const filePath = freePath(files, `${held.destPath}/${held.fileName}`);
      // Pieces may have arrived in any order; sorting by number puts 10 after 9.
      const bytes = joined([...held.pieces].sort(([a], [b]) => a - b).map(([, piece]) => piece));
      // The upload stays held, so the absent pieces can still be sent and the finish repeated.
      if (bytes.length !== held.totalSize) return Response.json({ message: 'Incomplete' }, { status: 409 });
      files.set(filePath, bytes);
      uploads.delete(id);
      return Response.json({ filePath });
    }
    return Response.json({ success: true });
  };

  return {
    files,
    forgetUploads: () => uploads.clear(),
    async fetch(address, { method = 'GET', body, signal } = {}) {
      const path = String(address).replace(/^.*\/api\/v1/, '');
      const happens = fault(`${method} ${path}`);
      if (happens === 'late') await pause(20_000);
      // A request that was given up during the late wait throws here and is never handled.
      signal?.throwIfAborted();
      if (happens === 'lost') throw new TypeError('Failed to fetch');
      if (happens === 'busy') return new Response('', { status: 503 });
      let answer = handle(method, path, String(body));
      // The second answer is the one that counts. A finish handled twice lands the file once and
      // then answers 404, as the upload is forgotten by then.
      if (happens === 'twice') answer = handle(method, path, String(body));
      if (happens === 'answer-lost') throw new TypeError('Failed to fetch');
      return answer;
    },
  };
}

/**
 * Lists files directly in the folder only: for `ws`, `ws/a.txt` is there but `ws/b/c.txt` isn't.
 */
function childrenOf(files: Map<string, Uint8Array>, folder: string): object[] {
  return [...files]
    .filter(([path]) => path.slice(0, path.lastIndexOf('/')) === folder)
    .map(([path, { length }]) => ({ name: path.slice(folder.length + 1), type: 'file', size: length }));
}

/**
 * Numbers go before the last extension, from 2 on: if `ws/a.txt` is taken it gives `ws/a (2).txt`,
 * then `ws/a (3).txt`. A dot in a folder's name doesn't count as one.
 */
function freePath(files: Map<string, Uint8Array>, path: string): string {
  const [, stem, extension = ''] = /^(.+?)(\.[^./]*)?$/.exec(path)!;
  let free = path;
  for (let n = 2; files.has(free); n++) free = `${stem} (${n})${extension}`;
  return free;
}

/**
 * Pieces of 3 and 2 bytes fill an array of 5, the second from place 3.
 */
function joined(pieces: Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(pieces.reduce((size, { length }) => size + length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}
