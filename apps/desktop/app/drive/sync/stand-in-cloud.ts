// The hosted service for tests: one cloud folder in memory, asked in place of `fetch`. A test may change its files as
// another person would.

import { NO_FILE } from '#shared/files/folder-sync.ts';

/**
 * Files and trash hold plain texts, so a test can compare contents without decoding anything.
 */
export interface StandInCloud {
  /** By the path below the folder. */
  files: Map<string, string>;
  /** What was removed. */
  trash: Set<string>;
  /** The folder has another name: what comes for it by the old one makes a new folder, unless it says that it was there. */
  isRenamed?: boolean;
  /** Sees each request first, as "METHOD route", and may answer it instead. */
  answer?: (request: string) => Promise<Response | undefined>;
  fetch: typeof fetch;
}

export function standInCloud(cloudPath: string): StandInCloud {
  const cloud: StandInCloud = { files: new Map(), trash: new Set(), fetch: answerTo };
  const { files, trash } = cloud;
  // Pieces are stored by their index, and there is one list and one target: only a single upload
  // can be under way at a time.
  const pieces: string[] = [];
  let arriving = '';

  // The tag is the text itself, quoted and encoded to fit a header: "a b" becomes "a%20b" within
  // quotes. Equal texts have equal tags.
  const tagOf = (text: string) => `"${encodeURIComponent(text)}"`;
  // A request that names no earlier state may replace whatever is there. Otherwise the tag must
  // fit the present text, or be NO_FILE where there is none.
  const isSeen = (key: string, { replaces }: { replaces?: string }) =>
    replaces === undefined || replaces === (files.has(key) ? tagOf(files.get(key)!) : NO_FILE);

  async function answerTo(address: RequestInfo | URL, init: RequestInit = {}): Promise<Response> {
    const [, family = '', rest = ''] =
      /\/api\/v1\/(files|items|dirs|uploads|media\/raw|media\/upload)\/?([^?]*)/.exec(String(address))!;
    const request = `${init.method} ${family}`;
    const body = init.body ? JSON.parse(String(init.body)) : {};
    // The path stands in the address or in the body, and loses the folder's own name: "team/Site
    // 1/a.html" becomes "a.html".
    const key = decodeURIComponent(rest || (body.key ?? '')).slice(cloudPath.length + 1);
    // Asked before any file is looked up, so a change made in here is already seen by the same
    // request.
    const given = await cloud.answer?.(`${request} ${family === 'uploads' ? rest : key}`);
    if (given) return given;
    if (cloud.isRenamed && body.within === cloudPath) return new Response('', { status: 404 });
    if (family === 'uploads') {
      // The branches follow the upload's course: init notes the target, chunks fill the list,
      // DELETE drops them. What remains is the completion, which checks the tag only now, when the
      // file may have changed since init. atob gives one character per byte, so texts sent this
      // way must be ASCII.
      if (rest === 'init') arriving = `${body.destPath}/${body.fileName}`;
      else if (rest.endsWith('/chunk')) pieces[body.chunkIndex] = atob(body.data);
      else if (init.method === 'DELETE') pieces.length = 0;
      else if (!isSeen(arriving.slice(cloudPath.length + 1), body)) return new Response('', { status: 409 });
      else files.set(arriving.slice(cloudPath.length + 1), pieces.splice(0).join(''));
      return Response.json({ uploadId: 'u', filePath: arriving });
    }
    if (request === 'POST items') {
      const [from, to] = [body.sourcePath, body.destPath].map((path) => path.slice(cloudPath.length + 1));
      const text = files.get(from);
      // A move never overwrites: a taken target is refused like a missing source.
      if (text === undefined || files.has(to)) return new Response('', { status: 400 });
      files.delete(from);
      files.set(to, text);
      return Response.json({});
    }
    const held = files.get(key);
    if (request === 'GET dirs') return Response.json({ tree: treeOf([...files]) });
    if (request === 'POST files') {
      // The revision of a file is its whole text, and "none" stands for no file.
      if (body.revision && body.revision !== (held ?? 'none')) return new Response('', { status: 409 });
      files.set(key, body.content);
      return Response.json({});
    }
    if (request === 'POST media/upload') {
      if (!isSeen(key, body)) return new Response('', { status: 409 });
      // Other names are refused here, and have to come in pieces or as text.
      if (!key.endsWith('.png')) return new Response('', { status: 400 });
      files.set(key, new TextDecoder().decode(Uint8Array.fromBase64(body.content)));
      return Response.json({});
    }
    // Everything below needs an existing file.
    if (held === undefined) return new Response('', { status: 404 });
    if (request === 'GET media/raw') return new Response(held, { headers: { ETag: tagOf(held) } });
    if (request === 'GET files') return Response.json({ content: held, revision: held });
    const query = new URL(String(address), location.href).searchParams;
    // A condition that the request leaves out is filled with the present value, and so holds.
    const seen = [query.get('revision') ?? held, query.get('replaces') ?? tagOf(held)];
    if (seen[0] !== held || seen[1] !== tagOf(held)) return new Response('', { status: 409 });
    files.delete(key);
    // The trash keeps texts, not names, because the story looks for lost texts.
    trash.add(held);
    return Response.json({});
  }
  return cloud;
}

/**
 * Builds one level and calls itself for each folder with the paths shortened by its name:
 * "notes/old/b.txt" becomes "old/b.txt" below "notes". Files of the level itself add an empty name
 * to the set, which is taken out again.
 */
function treeOf(files: [string, string][]): object[] {
  const folders = new Set(files.map(([path]) => (path.includes('/') ? path.split('/')[0]! : '')));
  folders.delete('');
  return [
    ...[...folders].map((name) => ({
      name,
      isDirectory: true,
      children: treeOf(
        files
          .filter(([path]) => path.startsWith(`${name}/`))
          .map(([path, text]) => [path.slice(name.length + 1), text]),
      ),
    })),
    ...files
      .filter(([path]) => !path.includes('/'))
      .map(([name, text]) => ({ name, size: new TextEncoder().encode(text).length })),
  ];
}
