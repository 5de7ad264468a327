// The names and forms in which private copies lie on a phone, for those who need no keys.
import type { CommentSet } from '#shared/comments/comment-record.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';

/** Followed by the person's id: which device this phone is to the service. */
export const DEVICE_MEMO = 'lx-ps-device:';

/** Whether this phone or browser has got private copies of theirs, or has waited for them. */
export function hasKeptCopies(userId: string): boolean {
  return Boolean(deviceStorage()?.getItem(DEVICE_MEMO + userId));
}

export function copyPlace(userId: string, shareId = ''): string {
  return `copy:${userId}:${shareId}`;
}

/** The comments that the owner hasn't been sent yet. */
export function unsentComments({ mine, sent }: { mine: Record<string, CommentSet>; sent: string[] }): string[] {
  return Object.values(mine)
    .flatMap(({ comments }) => Object.keys(comments))
    .filter((id) => !sent.includes(id));
}
