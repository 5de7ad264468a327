// Gives the page of an export window its files: those of the workspace as any open document gets them, and those of
// the public web, which never lead into the person's own network. It knows when the page has all, and keeps the fonts.
import { fetchFromWeb } from '../../local-api/from-web.ts';
import { staticFaces } from '../fonts/shipped-faces.ts';

export type AnswerFiles = (url: string, range?: string) => Promise<Response | null>;

export interface PageFiles {
  answer: AnswerFiles;
  /** Resolves after `quietMs` without requests; fails when there are none in this time. */
  idle(ms: number, quietMs: number): Promise<void>;
  /** What has been loaded, and what stands in `data:` addresses that a page told. */
  fonts(written?: unknown): Promise<{ files: Uint8Array[]; urls: string[] }>;
}

const WEB_FILE = { maxBytes: 25 * 2 ** 20, maxMs: 10_000 };

export function pageFiles(own: AnswerFiles, fromWeb = fetchWebFile): PageFiles {
  const fonts = new Map<string, Uint8Array>();
  let open = 0;
  let lastChange = Date.now();
  const count = (by: 1 | -1) => {
    open += by;
    lastChange = Date.now();
  };

  return {
    async answer(url, range) {
      count(1);
      try {
        const isOurs = /^https?:\/\/[^/]*\.localhost(?::\d+)?\//i.test(url);
        const response = isOurs ? await own(url, range) : await fromWeb(url);
        if (!response) return null;
        const bytes = new Uint8Array(await response.arrayBuffer());
        if (isFont(bytes)) fonts.set(url, bytes);
        return new Response(response.status === 204 ? null : bytes, response);
      } finally {
        count(-1);
      }
    },

    async idle(ms, quietMs) {
      const until = Date.now() + ms;
      while (open > 0 || Date.now() - lastChange < quietMs) {
        if (Date.now() > until) throw new Error('The page never stopped loading');
        await new Promise((resolve) => setTimeout(resolve, 50));
      }
    },

    async fonts(written = []) {
      const loaded = [...fonts].map(async ([url, bytes]) => (await staticFaces(url)) ?? [bytes]);
      const files = [...loaded, ...(Array.isArray(written) ? written : []).map(fontWithin)];
      return { files: (await Promise.all(files)).flat(), urls: [...fonts.keys()] };
    },
  };
}

/** TrueType, OpenType, collections of them, and both kinds of web font. */
export function isFont(bytes: Uint8Array): boolean {
  const sign = String.fromCharCode(...bytes.subarray(0, 4));
  return ['\0\x01\0\0', 'OTTO', 'true', 'ttcf', 'wOFF', 'wOF2'].includes(sign);
}

async function fontWithin(address: unknown): Promise<Uint8Array[]> {
  if (typeof address !== 'string' || !address.startsWith('data:')) return [];
  const bytes = await fetch(address)
    .then((response) => response.bytes())
    .catch(() => new Uint8Array());
  return isFont(bytes) ? [bytes] : [];
}

async function fetchWebFile(url: string): Promise<Response | null> {
  if (!url.startsWith('https:')) return null;
  const { bytes, type } = await fetchFromWeb(url, WEB_FILE);
  return new Response(new Uint8Array(bytes), {
    headers: { 'content-type': type, 'access-control-allow-origin': '*' },
  });
}
