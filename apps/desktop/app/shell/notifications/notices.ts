// The person's notices and the panel that shows them.

import type { NotificationItem } from '#shared/service/notices.ts';
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';
import { ask } from '../../core/service/ask.ts';
import { inOrder } from '../../core/service/in-order.ts';
import { classifyNetworkError } from '../../core/service/network-error.ts';
import { session } from '../../core/session/session.ts';
import { createStore } from '../../core/store.ts';
import { listIn } from './directory.ts';

export interface NoticePanel {
  isOpen: boolean;
  /** Null until they were read. */
  notices: readonly NotificationItem[] | null;
  hasFailed: boolean;
  /** The notice that a link named. */
  highlighted: string | null;
}

const CLOSED: NoticePanel = { isOpen: false, notices: null, hasFailed: false, highlighted: null };
const MOST = 50;

export const noticePanel = createStore<NoticePanel>(CLOSED);

export function openNotices(): void {
  change({ isOpen: true });
  void readNotices();
}

export function closeNotices(): void {
  change({ isOpen: false, highlighted: null });
}

/** Another person has notices of their own. */
export function forgetNotices(): void {
  noticePanel.set(CLOSED);
}

const beginReading = inOrder();
/** What was opened here. The service may have answered before it heard of that. */
const opened = new Set<string>();

/** What was read before stays when the service doesn't answer, and so does the notice that a link has named. */
export async function readNotices(): Promise<void> {
  const isSamePerson = whileSamePerson();
  const isNews = beginReading();
  try {
    const notices = await readFirst();
    if (!isSamePerson() || !isNews()) return;
    const { highlighted, notices: before } = noticePanel.get();
    const isNamed = ({ id }: NotificationItem) => id === highlighted;
    const named = notices.some(isNamed) ? [] : (before?.filter(isNamed) ?? []);
    change({ notices: [...named, ...notices], hasFailed: false });
  } catch {
    if (isSamePerson()) change({ hasFailed: true });
  }
}

/** The address may name a notice: the panel opens on it, however old it is. */
export async function openLinkedNotice(): Promise<void> {
  const id = addressQuery().get('notification');
  if (!id || !session.get().user) return;
  const isSamePerson = whileSamePerson();
  try {
    let notices = await readFirst().catch(refusedAs([]));
    if (!notices.some((notice) => notice.id === id)) {
      const reading = ask('GET /notifications/:notice', { notice: id }, { silent: true });
      const named = await reading.catch(refusedAs(null));
      if (named) notices = [named, ...notices];
    }
    if (!isSamePerson()) return;
    change({ isOpen: true, notices, hasFailed: false, highlighted: id });
    editQuery((params) => {
      params.delete('notification');
      return true;
    });
  } catch {
    // The link leads nowhere; everything stays as it was.
  }
}

/** Shows it as read at once; the service hears of it on its own time. */
export function markRead({ id, isRead }: NotificationItem): void {
  if (isRead) return;
  opened.add(id);
  noticePanel.update((now) => ({
    ...now,
    notices: now.notices?.map((notice) => (notice.id === id ? { ...notice, isRead: true } : notice)) ?? null,
  }));
  void ask('POST /notifications/:notice/read', { notice: id }, { silent: true }).catch(() => {});
}

function change(next: Partial<NoticePanel>): void {
  noticePanel.update((now) => ({ ...now, ...next }));
}

async function readFirst(): Promise<NotificationItem[]> {
  const answer = await ask('GET /notifications', {}, { query: { limit: MOST }, silent: true });
  const notices: NotificationItem[] = listIn(answer, 'notifications');
  return notices.map((notice) => (opened.has(notice.id) ? { ...notice, isRead: true } : notice));
}

/** A refusal counts as an answer; a service that fails or can't be reached says nothing of what there is. */
function refusedAs<T>(value: T): (error: unknown) => T {
  return (error) => {
    if (classifyNetworkError(error).transient) throw error;
    return value;
  };
}

function whileSamePerson(): () => boolean {
  const person = session.get().user?.id;
  return () => session.get().user?.id === person;
}
