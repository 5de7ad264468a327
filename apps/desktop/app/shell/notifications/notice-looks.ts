// What each type of notice says, and the sign on it. A type without a row of its own looks like any other news.
import {
  Bell,
  FileCheck,
  FileLock,
  FileSearch,
  FolderCheck,
  FolderInput,
  FolderX,
  Globe,
  KeyRound,
  type LucideIcon,
  MessageSquareText,
  MonitorDown,
  TriangleAlert,
  UserRoundCheck,
} from 'lucide-react';
import type { NotificationItem } from '#shared/service/notices.ts';
import { actorOf } from './feed.ts';

/**
 * `lookOf` hands out the rows of the table themselves, not copies, so whoever gets one must not
 * change it.
 */
export interface NoticeLook {
  /**
   * The component and not a drawn element, so size and other props are left to the place that
   * shows it.
   */
  icon: LucideIcon;
  tone: 'accent' | 'warn' | 'danger' | 'good';
  /** The key of its sentence; with an actor, the sentence begins with their name. */
  text: string;
}

/**
 * Keyed by the `type` of a notice. A new type needs a row here to get its own sign and sentence;
 * until then `lookOf` chooses one of its fallbacks.
 */
const LOOKS: Record<string, NoticeLook> = {
  comment: { icon: MessageSquareText, tone: 'warn', text: 'notifications.commented' },
  comment_reply: { icon: MessageSquareText, tone: 'warn', text: 'notifications.replied' },
  access_request: { icon: KeyRound, tone: 'accent', text: 'notifications.asksAccess' },
  access_granted: { icon: KeyRound, tone: 'good', text: 'notifications.gaveAccess' },
  access_denied: { icon: KeyRound, tone: 'warn', text: 'notifications.deniedAccess' },
  workspace_person: { icon: UserRoundCheck, tone: 'warn', text: 'notifications.opensYours' },
  folder_delivery: { icon: FolderInput, tone: 'accent', text: 'notifications.delivers' },
  folder_delivery_accepted: { icon: FolderCheck, tone: 'good', text: 'notifications.acceptedDelivery' },
  folder_delivery_declined: { icon: FolderX, tone: 'warn', text: 'notifications.declinedDelivery' },
  publish: { icon: Globe, tone: 'good', text: 'notifications.published' },
  publish_failed: { icon: TriangleAlert, tone: 'danger', text: 'notifications.publishFailed' },
  private_copy: { icon: FileLock, tone: 'accent', text: 'notifications.privateCopy' },
  private_copy_reply: { icon: FileLock, tone: 'accent', text: 'notifications.privateCopyReply' },
  teammate_ask: { icon: FileSearch, tone: 'accent', text: 'notifications.asksForFile' },
  teammate_file: { icon: FileCheck, tone: 'good', text: 'notifications.sentFile' },
  desktop_update: { icon: MonitorDown, tone: 'accent', text: 'notifications.desktopUpdate' },
};
const NEWS: NoticeLook = { icon: Bell, tone: 'accent', text: 'notifications.news' };

/**
 * A row of its own comes before the test for `publish`. `publish_failed` also begins with that
 * word, and in the other order it would appear as a success. An unknown `publish_page` looks like
 * `publish`, and an unknown `greeting` like news.
 */
export function lookOf(notice: NotificationItem): NoticeLook {
  const { type } = notice;
  // The usual sentence begins with the actor's name, so a notice without an actor takes one that
  // does without. The spread makes a copy and leaves the shared `NEWS` as it is.
  const news = actorOf(notice) ? NEWS : { ...NEWS, text: 'notifications.newsForYou' };
  // The same beginning counts as publishing in `isPublishActivity`, so types that the feed may
  // join into one entry also find a look here. The `!` relies on the `publish` row staying in the
  // table.
  return LOOKS[type] ?? (type.startsWith('publish') ? LOOKS.publish! : news);
}
