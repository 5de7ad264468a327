// The links that people have made, and the sealed files behind them. A link that has ended leaves nothing.
import { createHash, randomBytes } from 'node:crypto';
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PickMode, PickRequestStatus } from '#shared/teammate/records/photo-links.ts';
import { refusal } from '../../serving/refusal.ts';
import type { TeammateWorld } from '../teammate-area.ts';

export interface KeptLink {
  id: string;
  userId: string;
  /** Of the sealed previews. */
  sizes: number[];
  mode: PickMode;
  card: string;
  /** It can be opened. */
  isSealed: boolean;
  opens: number;
  /** The digests of the files that are here, by their names. */
  files: Partial<Record<string, string>>;
  requests: KeptRequest[];
  expiresAt: string;
}

export interface KeptRequest {
  id: string;
  status: PickRequestStatus;
  items: number[];
  note: string | null;
  /** The photos whose originals were fetched. */
  taken: number[];
  createdAt: string;
}

type Kind = 'preview' | 'original';

/** As long as a link can be opened. */
const LIFE_MS = 14 * 24 * 3600_000;
const HOUR_MS = 3600_000;
const DONE = { success: true } as const;

export type LinkStore = ReturnType<typeof linkStore>;

export function linkStore({ store, options, people }: TeammateWorld) {
  const links = store.list<KeptLink[]>('photo-links', []);
  const root = join(options.folder, 'teammate', 'photo-links');
  const folderOf = (id: string) => join(root, id);
  const hasEnded = ({ expiresAt }: KeptLink) => expiresAt <= new Date().toISOString();

  /** A file may just be arriving in it. */
  const remove = ({ id }: KeptLink) =>
    rm(folderOf(id), { recursive: true, force: true, maxRetries: 10, retryDelay: 50 });

  function end(link: KeptLink): void {
    const at = links.value.indexOf(link);
    if (at >= 0) links.value.splice(at, 1);
    links.keep();
    void remove(link);
  }
  const sweep = () => links.value.filter(hasEnded).forEach(end);
  sweep();
  setInterval(sweep, HOUR_MS).unref();
  // Nobody else could turn them off.
  people.onRemoved(({ id }) => links.value.filter(({ userId }) => userId === id).forEach(end));

  return {
    keep: () => links.keep(),
    end,
    of: (userId: string) => links.value.filter((link) => link.userId === userId && !hasEnded(link)),
    find: (id: string) => links.value.find((link) => link.id === id && !hasEnded(link)),

    make(userId: string, sizes: number[]): KeptLink {
      const link: KeptLink = {
        id: newLinkId(),
        userId,
        sizes,
        mode: 'approve',
        card: '',
        isSealed: false,
        opens: 0,
        files: {},
        requests: [],
        expiresAt: new Date(Date.now() + LIFE_MS).toISOString(),
      };
      links.value.unshift(link);
      links.keep();
      return link;
    },

    /** What was here first stays: a file is sealed once, and sent again as it was. */
    async put(link: KeptLink, kind: Kind, index: number, { headers, body }: Request, maxBytes: number) {
      const bytes = Buffer.concat(await Array.fromAsync(body ?? []));
      const digest = createHash('sha256').update(bytes).digest('hex');
      const size = headers.get('x-cipher-size');
      const isAsSaid = digest === headers.get('x-content-sha256') && (!size || Number(size) === bytes.length);
      if (!isAsSaid) return refusal(400, 'These are not the bytes that were announced', 'BadFile');
      if (bytes.length > maxBytes) return refusal(413, 'This file is too big', 'TooBig');
      const name = `${kind}-${index}`;
      const known = link.files[name];
      if (known) return known === digest ? DONE : refusal(409, 'Another file is here', 'AlreadyUploaded');
      const path = join(folderOf(link.id), name);
      await mkdir(folderOf(link.id), { recursive: true });
      const written = writeFile(`${path}.tmp`, bytes).then(() => rename(`${path}.tmp`, path));
      const failure = await written.catch((error: unknown) => error);
      // Meanwhile somebody may have turned it off.
      if (!links.value.includes(link)) {
        await remove(link);
        return refusal(404, 'No such link');
      }
      if (failure) throw failure;
      link.files[name] = digest;
      links.keep();
      return DONE;
    },

    has: ({ files }: KeptLink, kind: Kind, index: number) => files[`${kind}-${index}`] !== undefined,

    async read({ id }: KeptLink, kind: Kind, index: number): Promise<Response> {
      const bytes = await readFile(join(folderOf(id), `${kind}-${index}`));
      return new Response(bytes, {
        headers: { 'Content-Type': 'application/octet-stream', 'Cache-Control': 'no-store' },
      });
    },
  };
}

/** Nobody guesses one. */
export const newLinkId = () => randomBytes(18).toString('base64url');
