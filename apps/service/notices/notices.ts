// What people are told of each other's work. It is forgotten when the service ends.
import { randomUUID } from 'node:crypto';
import type { NoticeRoutes, NotificationItem, PushRoutes } from '#shared/service/notices.ts';
import type { Person } from '../accounts/people.ts';
import { type Area, type PersonsCall, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { roleAt } from '../sharing/shared-folders.ts';
import type { Remark } from '../workspaces/page-comments.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** Of one person. Nobody reads older ones, and colleagues may comment thousands of times. */
const MOST = 500;

export class Notices {
  /** By the person's id, the newest first. */
  readonly #notices = new Map<string, NotificationItem[]>();
  readonly #isOver = new Map<string, (person: string, resourceId: string) => boolean>();

  /** Everybody else in the workspace who sees the page hears of it. */
  said(workspace: Workspace, { id, page, isReply }: Remark, by: Person): void {
    const names = page.split('/').slice(1);
    for (const person of Object.keys(workspace.roles)) {
      if (person === by.id || !roleAt(workspace, page, { id: person })) continue;
      // Whoever has heard no answer says it once more.
      if (this.of(person).some(({ resourceId }) => resourceId === id)) continue;
      this.tell(person, {
        type: isReply ? 'comment_reply' : 'comment',
        workspaceId: workspace.id,
        resourceId: id,
        deepLink: `/app/${[workspace.slug, ...names].map(encodeURIComponent).join('/')}?comment=${id}`,
        data: {
          actor: by.displayName,
          workspace: workspace.name,
          page:
            names
              .filter((name) => name !== 'index.html')
              .at(-1)
              ?.replace(/\.html$/, '') ?? '',
        },
      });
    }
  }

  tell(person: string, news: Omit<NotificationItem, 'id' | 'createdAt' | 'isRead'>): void {
    const notice = { ...news, id: randomUUID(), createdAt: new Date().toISOString(), isRead: false };
    this.#notices.set(person, [notice, ...this.of(person).slice(0, MOST - 1)]);
  }

  of(person: string): NotificationItem[] {
    return this.#notices.get(person) ?? [];
  }

  /** What these notices ask of somebody can be over before they have read them: those count as read. */
  overWhen(type: string, isOver: (person: string, resourceId: string) => boolean): void {
    this.#isOver.set(type, isOver);
  }

  /** As the person finds it. */
  shown(person: string, notice: NotificationItem): NotificationItem {
    const isOver = this.#isOver.get(notice.type)?.(person, notice.resourceId ?? '');
    return { ...notice, isRead: notice.isRead || isOver === true };
  }
}

export function noticesArea({ notices }: World): Area {
  const found = ({ person, param }: PersonsCall) =>
    notices.of(person.id).find(({ id }) => id === param('notice'));
  return {
    routes: {
      // Without a key, browsers are told only what happens while the app is open.
      'GET /notifications/push/vapid-public-key': signedIn(() => ({ enabled: false, publicKey: '' })),
      'POST /notifications/push/subscribe': signedIn(() => undefined),
      'GET /notifications': signedIn(({ person, query }) =>
        notices
          .of(person.id)
          .slice(0, Number(query.get('limit') ?? 50))
          .map((notice) => notices.shown(person.id, notice)),
      ),
      'GET /notifications/:notice': signedIn((call) => {
        const notice = found(call);
        return notice ? notices.shown(call.person.id, notice) : refusal(404, 'Not Found');
      }),
      'POST /notifications/:notice/read': signedIn((call) => {
        const notice = found(call);
        if (!notice) return refusal(404, 'Not Found');
        notice.isRead = true;
        return notice;
      }),
    } satisfies RoutesFor<NoticeRoutes & PushRoutes>,
  };
}
