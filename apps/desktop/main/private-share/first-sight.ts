// What a colleague's computer has sent lands in the workspace as a file like any other, and so does what somebody has taken out of a private
// copy by another program. Whose such a page is gets noted when somebody first asks: what it says, or has said, is known from what has come.
import { hash } from 'node:crypto';
import { isBarePage } from '#shared/page/format/bare-page.ts';
import { textOf } from '../workspace/file-text.ts';
import { type CameWith, type LocalStore, NOTHING_CAME } from '../workspace/local-store.ts';
import { cameWithShare, type ShareRecord } from './records.ts';

/** The digests under which a page has come; none where nobody has sent it. */
export async function firstSight(
  store: LocalStore,
  page: string,
  shares: readonly ShareRecord[],
): Promise<string[]> {
  const cameWith = await whatCame(store, shares);
  if (cameWith === NOTHING_CAME) return [];
  const { versions } = store;
  const came: string[] = [];
  const look = async (digest: string, read: () => Promise<Uint8Array>): Promise<void> => {
    if (!cameWith(digest)) return;
    // The oldest versions make room for new ones at any time.
    const bytes = await read().catch(() => null);
    // What every new page says alike tells nothing of where it came from.
    if (!bytes || !isBarePage(textOf(bytes, page))) came.push(digest);
  };
  const now = await store.readBytes(page).catch(() => null);
  if (now?.length) await look(hash('sha256', now), async () => now);
  for (const time of await versions.times(page)) {
    const digest = await versions.digest(page, time).catch(() => null);
    if (digest) await look(digest, () => versions.read(page, time));
  }
  return came;
}

/** What others have sent to this computer, by whichever road. */
export async function whatCame(store: LocalStore, shares: readonly ShareRecord[]): Promise<CameWith> {
  const cameWith = await store.cameWith();
  const copies = shares.filter(({ side }) => side === 'received').map((share) => new Set(cameWithShare(share)));
  if (copies.length === 0) return cameWith;
  return (page) => {
    const together = copies.filter((digests) => digests.has(page));
    const isAlong = cameWith(page);
    if (!together.length) return isAlong;
    return (file) => isAlong?.(file) === true || together.some((digests) => digests.has(file));
  };
}
