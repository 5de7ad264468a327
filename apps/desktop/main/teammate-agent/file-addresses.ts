// Single files of this computer that a window may fetch, each at an address that nobody can guess. They are only handed
// over as files, never shown as a page.
import { randomBytes } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { type AgentFile, TEAMMATE_FILES } from '#shared/shell/teammate-agent.ts';
import { fileAnswer } from '../local-api/file-answer.ts';
import { mediaTypeOf } from '../local-api/media-types.ts';

export interface FileToAddress {
  path: string | (() => string);
  name: string;
  type?: string;
}

export interface FileAddresses {
  /** `path` may be asked for each time: some files move. */
  add(file: FileToAddress): Promise<AgentFile>;
  /** Null for another path than one below `TEAMMATE_FILES`. */
  answer(request: Request): Promise<Response | null>;
  /** The person signs out: none of them answers any more. */
  clear(): void;
}

/** The oldest make room. A long list of found files has one for each picture. */
const MOST = 5000;

export function createFileAddresses(): FileAddresses {
  const files = new Map<string, { path: () => string; name: string; type: string }>();
  return {
    async add({ path: given, name, type = mediaTypeOf(name) }) {
      const path = typeof given === 'string' ? () => given : given;
      const { size } = await stat(path());
      const token = randomBytes(24).toString('base64url');
      files.set(token, { path, name, type });
      if (files.size > MOST) files.delete(files.keys().next().value!);
      return { url: TEAMMATE_FILES + token, name, type, size };
    },
    async answer(request) {
      const { pathname } = new URL(request.url);
      if (!pathname.startsWith(TEAMMATE_FILES)) return null;
      const file = files.get(pathname.slice(TEAMMATE_FILES.length));
      const path = file?.path() ?? '';
      const facts = file && (await stat(path).catch(() => null));
      if (!file || !facts?.isFile()) return new Response(null, { status: 404 });
      const answer = await fileAnswer({ ...file, path, facts }, (name) => request.headers.get(name));
      return new Response(answer.body, {
        ...answer,
        headers: {
          ...answer.headers,
          'Content-Type': file.type,
          'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(file.name).replaceAll("'", '%27')}`,
          'Content-Security-Policy': 'sandbox',
          'Cache-Control': 'no-store',
        },
      });
    },
    clear: () => files.clear(),
  };
}
