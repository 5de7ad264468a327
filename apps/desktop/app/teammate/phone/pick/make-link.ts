// Makes the address under which anybody sees small pictures of some photos, and may ask for the originals. Whatever goes to
// the service is sealed before; the key stands behind the "#" of the address alone.
import { LINK_LIMITS, linkUrlFromBase, newLinkKey } from '#shared/crypto/link/link-key.ts';
import { type PickCard, sealPickCard } from '#shared/crypto/link/pick-card.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import type { PickMode } from '#shared/teammate/records/photo-links.ts';
import { sealAside } from './sealing/seal-aside.ts';
import type { SealedFile, SealFile } from './sealing/seal-file.ts';
import type { PickSource } from './sources.ts';
import type { PickTransport } from './transport.ts';

/**
 * `makePickLink` reports the first two steps itself. `done` counts finished pieces, not positions.
 */
export type PickPhase =
  | { step: 'previews'; done: number; of: number }
  | { step: 'sealing' }
  | { step: 'originals'; done: number; of: number };

export interface MadePickLink {
  id: string;
  /** The address to hand out. */
  url: string;
  key: Uint8Array<ArrayBuffer>;
  expiresAt: string;
  mode: PickMode;
  count: number;
}

export interface PickLinkOrder {
  sources: readonly PickSource[];
  card: Partial<Record<keyof PickCard, unknown>>;
  mode: PickMode;
  api: PickTransport;
  /**
   * Without one, a new key is made. It seals previews and card and goes into the address.
   */
  key?: Uint8Array<ArrayBuffer>;
  onPhase?(phase: PickPhase): void;
  seal?: SealFile;
  /** The sender wants no link any more. */
  signal?: AbortSignal;
}

/**
 * Callers tell the cases apart by `code`; without a message of its own, the error carries the code
 * as its message.
 */
export class PickError2 extends Error {
  readonly code: 'empty' | 'tooMany' | 'badLink';

  constructor(code: PickError2['code'], message: string = code) {
    super(message);
    this.code = code;
  }
}

const PREVIEWS_AT_ONCE = 4;
const UPLOADS_AT_ONCE = 3;

/** When it fails, nothing is left on the service. */
export async function makePickLink(order: PickLinkOrder): Promise<MadePickLink> {
  const { sources, card, mode, api, key = newLinkKey(), onPhase, seal = sealAside, signal } = order;
  const { length: count } = sources;
  if (count === 0) throw new PickError2('empty');
  if (count > LINK_LIMITS.photosMax) throw new PickError2('tooMany');
  const ask = teammateAsker(api.json);

  let done = 0;
  onPhase?.({ step: 'previews', done, of: count });
  // Filled by index, because previews finish in any order while sizes and upload paths must follow
  // the order of the sources.
  const previews: SealedFile[] = new Array(count);
  // All previews are sealed before the link is created, as the service is told their sizes then. A
  // failure or abort up to here has nothing to revoke.
  await eachOf(sources, PREVIEWS_AT_ONCE, async (source, index) => {
    signal?.throwIfAborted();
    const file = { name: `${source.kind}-${index + 1}.jpg`, type: 'image/jpeg', of: count };
    previews[index] = await seal({ key, index, ...file, bytes: await source.preview() });
    onPhase?.({ step: 'previews', done: ++done, of: count });
  });

  const sizes = previews.map(({ body }) => body.size);
  const { id, base } = await ask('POST /teammate/links', {}, { body: { sizes } });
  // From here on the link exists on the service, so every failure, an abort included, has to pass
  // through the `catch` that revokes it.
  try {
    const url = linkUrlFromBase(base, id, key);
    if (!url) throw new PickError2('badLink');
    // Just these four fields are handed on, whatever else the card holds.
    const sealedCard = sealPickCard(key, {
      from: card.from,
      title: card.title,
      join: card.join,
      team: card.team,
    });
    await ask('POST /teammate/links/:link/pick', { link: id }, { body: { mode, card: sealedCard } });
    await eachOf(previews, UPLOADS_AT_ONCE, async ({ body, sha256 }, index) => {
      signal?.throwIfAborted();
      // The index in the path is the same as the position in `sizes`.
      await api.put(`/teammate/links/${id}/files/${index}`, body, { 'X-Content-Sha256': sha256 });
    });
    onPhase?.({ step: 'sealing' });
    const { expiresAt } = await ask('POST /teammate/links/:link/seal', { link: id });
    // An abort that came while the service was sealing still counts: the link is revoked instead
    // of handed out.
    signal?.throwIfAborted();
    return { id, url, key, expiresAt, mode, count };
  } catch (error) {
    // A failed revoke is swallowed so that the caller gets the error that caused it.
    await ask('POST /teammate/links/:link/revoke', { link: id }).catch(() => {});
    throw error;
  }
}

/** In order, but so many at a time. After a failure none is begun any more. */
async function eachOf<Item>(
  items: readonly Item[],
  atOnce: number,
  work: (item: Item, index: number) => Promise<unknown>,
): Promise<void> {
  // One iterator shared by all workers, so each item is taken once. With 10 items and 4 workers, 0
  // to 3 begin together, and whoever finishes first takes 4. An array's iterator stays usable when
  // one worker leaves its loop early.
  const left = items.entries();
  let hasFailed = false;
  const worker = async (): Promise<void> => {
    for (const [index, item] of left) {
      // Looked at before each new item; work already begun in other workers isn't interrupted.
      if (hasFailed) return;
      await work(item, index).catch((error) => {
        hasFailed = true;
        throw error;
      });
    }
  };
  // Rejects with the first failure. Workers beyond the number of items find nothing left and end
  // at once.
  await Promise.all(Array.from({ length: atOnce }, worker));
}
