// Who has looked at a page, what people want to hear of it, and mails about it. It is forgotten when the service ends. And
// how the sites of a workspace are visited.
import type { Person } from '../accounts/people.ts';
import { type Area, members, type PersonsCall, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';
import { sampleActivity } from './sample-visits.ts';

interface View {
  userId: string;
  displayName: string;
  viewedAt: string;
}

const CHOICES: readonly unknown[] = ['all', 'mine', 'none'];

export function activityArea({ workspaces, people, outbox }: World): Area {
  /** By the page's id, then by the person's. */
  const views = new Map<string, Map<string, View>>();
  const wishes = new Map<string, unknown>();

  /** Only for those who may read the page. */
  const forMembers = (answer: (call: PersonsCall, page: string) => unknown) =>
    signedIn((call) => {
      const page = call.param('page');
      const workspace = workspaces.find(({ slug }) => slug === pathOfPageId(page).split('/')[0]);
      return workspace?.roles[call.person.id] ? answer(call, page) : refusal(404, 'Not Found');
    });
  const membersOf = (page: string): Person[] => {
    const workspace = workspaces.find(({ slug }) => slug === pathOfPageId(page).split('/')[0]);
    return people.all.filter(({ id }) => workspace?.roles[id]);
  };

  return {
    routes: {
      'GET /workspaces/:workspace/activity': members('VIEWER', ({ workspace, query }) =>
        sampleActivity(workspace, people.all, Number(query.get('days'))),
      ),
      'GET /pages/by-public-id/:page': forMembers((_, id) => ({
        ...{ id, publicId: id },
        filePath: pathOfPageId(id),
      })),
      'POST /pages/:page/activity/view': forMembers(({ person }, page) => {
        const seen = views.get(page) ?? new Map<string, View>();
        views.set(page, seen);
        const { id: userId, displayName } = person;
        seen.set(userId, { userId, displayName, viewedAt: new Date().toISOString() });
      }),
      'GET /pages/:page/activity': forMembers((_, page) => ({
        views: [...(views.get(page)?.values() ?? [])].sort((a, b) => b.viewedAt.localeCompare(a.viewedAt)),
      })),
      'GET /pages/:page/notifications': forMembers(({ person }, page) => ({
        comments: wishes.get(`${page} ${person.id}`) ?? 'all',
      })),
      'PUT /pages/:page/notifications': forMembers(async ({ person, json }, page) => {
        const { comments } = await json();
        if (!CHOICES.includes(comments)) return refusal(400, 'Not a choice');
        wishes.set(`${page} ${person.id}`, comments);
        return { comments };
      }),
      'POST /pages/:page/email/file': forMembers(async ({ person, json }) => {
        const { to, subject, message, attachment } = await json();
        const { filename } = (attachment ?? {}) as { filename?: string };
        const addresses = Array.isArray(to) ? to.filter((each) => typeof each === 'string') : [];
        if (!addresses.length) return refusal(400, 'Nobody to send it to');
        for (const address of addresses)
          outbox.send(
            address,
            `${person.displayName}: ${subject}\n${message}${filename ? `\nAttached: ${filename}` : ''}`,
          );
        return { sent: addresses.length };
      }),
      'POST /pages/:page/email/collaborators': forMembers(async ({ person, json }, page) => {
        const { subject, message } = await json();
        const others = membersOf(page).filter(({ id, email }) => id !== person.id && email);
        for (const { email } of others) outbox.send(email!, `${person.displayName}: ${subject}\n${message}`);
        return { sent: others.length };
      }),
    },
  };
}
