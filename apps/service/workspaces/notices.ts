// What people are told of each other's work. It is forgotten when the service ends.
import { randomUUID } from 'node:crypto';
import type { Person } from '../accounts/people.ts';
import { accountOf, type People } from '../accounts/people.ts';
import { refusal } from '../accounts/refusal.ts';
import type { Remark } from './comment-routes.ts';
import type { Workspace } from './sample-workspaces.ts';

interface Notice {
  id: string;
  type: string;
  createdAt: string;
  isRead: boolean;
  workspaceId: string;
  resourceId: string;
  deepLink?: string;
  data: { actor: string; workspace: string; page: string };
}

export class Notices {
  readonly #people: People;
  /**
   * The caller's own list and not a copy, so workspaces added to it later are found, too.
   */
  readonly #workspaces: readonly Workspace[];
  /** By the person's id, the newest first. */
  readonly #notices = new Map<string, Notice[]>();

  constructor(people: People, workspaces: readonly Workspace[]) {
    this.#people = people;
    this.#workspaces = workspaces;
  }

  /** Everybody else in the workspace hears of it. */
  said(workspace: Workspace, { id, page, isReply }: Remark, by: Person): void {
    // The first segment of the drive path gives way to the workspace's present slug. For
    // "quay/Plans/index.html" the link goes to /app/quay/Plans/index.html and the page is called
    // "Plans"; "quay/Notes.html" is called "Notes", and "quay/index.html" has an empty name.
    const names = page.split('/').slice(1);
    for (const person of Object.keys(workspace.roles)) {
      if (person === by.id) continue;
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

  tell(person: string, news: Omit<Notice, 'id' | 'createdAt' | 'isRead'>): void {
    // A separate object for each person, so one member's reading doesn't mark it as read for the
    // others.
    const notice = { ...news, id: randomUUID(), createdAt: new Date().toISOString(), isRead: false };
    this.#notices.set(person, [notice, ...this.#of(person)]);
  }

  /** Null for a route that is about something else. */
  answer(route: string, request: Request, person: Person): Response | null {
    // Besides notices, this answers who the members of a workspace are; the id in the route is the
    // workspace's id, not its slug.
    const ofWorkspace = /^GET \/workspaces\/([^/]+)\/members$/.exec(route)?.[1];
    if (ofWorkspace) return this.#members(decodeURIComponent(ofWorkspace), person);
    const asked = /^(GET|POST) \/notifications(?:\/([\w-]+)(\/read)?)?$/.exec(route);
    if (!asked) return null;
    const [, method, id, read] = asked;
    // Only the person's own notices are searched, so somebody else's id gets the same 404 as an
    // unknown one.
    const own = this.#of(person.id);
    if (method === 'GET' && !id) {
      const limit = Number(new URL(request.url).searchParams.get('limit') ?? 50);
      return Response.json(own.slice(0, limit));
    }
    const notice = own.find((one) => one.id === id);
    // Two forms get past this: GET with an id, and POST with an id and "/read". A POST without an
    // id finds no notice, and a GET ending in "/read" fails the comparison.
    if (!notice || (method === 'POST') !== Boolean(read)) return refusal(404, 'Not Found');
    // Changes the object that the stored list holds, so later answers show it as read.
    if (read) notice.isRead = true;
    return Response.json(notice);
  }

  #of(person: string): Notice[] {
    // The empty list isn't stored. That is why `tell` sets a new list instead of adding to this
    // one.
    return this.#notices.get(person) ?? [];
  }

  #members(id: string, person: Person): Response {
    // Someone without a role there gets the same answer as for an id that doesn't exist.
    const workspace = this.#workspaces.find((one) => one.id === id && one.roles[person.id]);
    if (!workspace) return refusal(404, 'Not Found');
    // In the order of the people's list. A role whose person has no account in it is left out.
    const members = this.#people.all.filter((one) => workspace.roles[one.id]);
    return Response.json(members.map((one) => ({ ...accountOf(one), role: workspace.roles[one.id] })));
  }
}
