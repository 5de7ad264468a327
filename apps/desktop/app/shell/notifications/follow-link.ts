// Follows a notice to what it is about.

import type { NotificationItem } from '#shared/service/notices.ts';
import { pushAddress } from '../../core/address/address-bar.ts';
import { isElectronRuntime } from '../../core/host/host.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { openPhoneCopies } from '../../private-share/phone/open-copies.ts';
import { openAskInThread } from '../../teammate/thread/screen/open-ask.ts';
import { followCommentLink } from '../open-page/comments/comment-link.ts';
import { openAddressAfresh } from '../open-page/problem/open-afresh.ts';
import { mayLeaveFor } from '../place/landing.ts';
import { teammateFlag } from '../teammate/teammate-flag.ts';
import { openAddressedSettings } from '../workspaces/addressed-settings.ts';
import { closeNotices, markRead } from './notices.ts';

/** The notices that lead to a screen of their own, which is opened on the id of what they are about. */
const SCREENS: Record<string, string> = {
  access_request: 'accessRequest',
  folder_delivery: 'folderDelivery',
  desktop_update: 'desktopUpdate',
};

export function handleRowClick(notice: NotificationItem): void {
  markRead(notice);
  if (/^private_copy(?:_reply)?$/.test(notice.type)) {
    closeNotices();
    openPhoneCopies(subjectOf(notice));
    return;
  }
  if (Object.hasOwn(SCREENS, notice.type)) {
    const screen = SCREENS[notice.type]!;
    closeNotices();
    if (hasScreen(screen)) openOverlay(screen, { id: subjectOf(notice) });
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

/** What comes back from others is about none of the copies on a phone. On a computer it waits at the page that was sent. */
function subjectOf({ type, resourceId, data }: NotificationItem): string | null | undefined {
  if (type === 'desktop_update') return data?.update;
  return type === 'private_copy_reply' && !isElectronRuntime() ? null : resourceId;
}

async function goTo(address: string): Promise<void> {
  const asked = /^\/teammate\?ask=([\w-]+)$/.exec(address)?.[1];
  if (asked && teammateFlag.get().on) return openAskInThread(asked);
  if (!/^\/app(?:[/?#]|$)/.test(address)) return location.assign(address);
  const folder = new URL(address, location.origin).searchParams.get('folder');
  if (folder !== null) {
    const { followArrivalLinks } = await import('../workspaces/arrival-links.ts');
    return followArrivalLinks({ remix: null, folder });
  }
  if (!(await mayLeaveFor(new URL(address, location.origin).pathname))) return;
  pushAddress(address);
  await openAddressAfresh();
  openAddressedSettings();
  // The page may have been open already.
  await followCommentLink();
}
