// Whether a page of this computer holds what somebody else has written. Its scripts are then strangers', and what it says may be
// meant for them.
import { isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { ShareRecords } from './records.ts';

/** What has landed there stays a stranger's, also when nothing is known of its share any more. */
const COPIES = 'Private copies';

/** The item that a page of somebody else came with; null for the person's own. */
export async function itemReceivedAt(store: LocalStore, rel: string): Promise<string | null> {
  const shares = await new ShareRecords(store).all();
  const received = shares.find(({ side, itemRel }) => side === 'received' && isInside(rel, itemRel));
  return received?.itemRel ?? (isInside(rel, COPIES) ? parentRel(rel) : null);
}

/** It came from somebody, or others may change it and send it back. */
export async function isWrittenByOthers(store: LocalStore, rel: string): Promise<boolean> {
  if (isInside(rel, COPIES)) return true;
  const shares = await new ShareRecords(store).all();
  return shares.some(
    ({ itemRel, side, recipients }) =>
      isInside(rel, itemRel) && (side === 'received' || recipients.some(({ role }) => role === 'edit')),
  );
}
