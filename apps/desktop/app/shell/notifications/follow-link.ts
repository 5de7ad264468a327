// Follows a notice to what it is about.
import { pushAddress } from '../address/address-bar.ts';
import { followCommentLink } from '../open-page/comments/comment-link.ts';
import { openAddressAfresh } from '../open-page/problem/open-afresh.ts';
import { openOverlay } from '../place/open-overlays.ts';
import type { NotificationItem } from './feed.ts';
import { closeNotices, markRead } from './notices.ts';

export function handleRowClick(notice: NotificationItem): void {
  markRead(notice);
  // Desktop updates and private copies have no screen to go to yet.
  if (/^(?:desktop_update|private_copy|private_copy_reply)$/.test(notice.type)) {
    closeNotices();
    return;
  }
  if (notice.type === 'access_request') {
    closeNotices();
    openOverlay('accessRequest', { id: notice.resourceId });
    return;
  }
  const target = targetOf(notice.deepLink);
  if (!target) return;
  closeNotices();
  if (target.isOutside) window.open(target.address, '_blank', 'noopener,noreferrer');
  else void goTo(target.address);
}

/** Null for a link that is not followed: another scheme, or a path that would leave the app. */
export function targetOf(link: string | null | undefined): { address: string; isOutside: boolean } | null {
  if (!link) return null;
  if (/^https?:\/\//i.test(link)) return { address: link, isOutside: true };
  if (!link.startsWith('/') || !URL.canParse(link, location.origin)) return null;
  const { origin, pathname, search, hash } = new URL(link, location.origin);
  return origin === location.origin ? { address: pathname + search + hash, isOutside: false } : null;
}

async function goTo(address: string): Promise<void> {
  if (!/^\/app(?:[/?#]|$)/.test(address)) return location.assign(address);
  pushAddress(address);
  await openAddressAfresh();
  // The page may have been open already.
  await followCommentLink();
}
