// The comments on a workspace's pages. The desktop's own routes answer over its store; here each request speaks for the
// person who sent it, and the others hear of what was said.
import { AsyncLocalStorage } from 'node:async_hooks';
import { LocalComments } from '../../desktop/main/comments/local-comments.ts';
import type { LocalApiAnswer } from '../../desktop/main/local-api/answers.ts';
import { type ApiCall, decoded } from '../../desktop/main/local-api/api-call.ts';
import { localIdOf } from '../../desktop/main/local-api/local-id.ts';
import { commentRoute } from '../../desktop/main/local-api/routes/comments.ts';
import type { Person } from '../accounts/people.ts';
import type { WorkspaceBelonging } from './belongings.ts';
import { pathOfPageId } from './page-id.ts';
import type { Workspace } from './sample-workspaces.ts';

/** What somebody has just said about a page. */
export interface Remark {
  id: string;
  /** Its drive path. */
  page: string;
  isReply: boolean;
}

export interface PageComments {
  /** Null for a request about something else. */
  answer(call: ApiCall, person: Person): Promise<LocalApiAnswer | null>;
}

/** `nameNow` tells what an account is called; `changed` hears the drive path of a page whose comments are others now. */
export function pageComments(
  workspace: Workspace,
  nameNow: (userId: string) => string | undefined,
  said: (remark: Remark, by: Person) => void,
  changed: (page: string) => void,
): PageComments {
  const { store } = workspace;
  const comments = commentsOf(workspace);
  const route = commentRoute({ store, comments, user: () => asking.getStore() ?? null });

  return {
    async answer(call, person) {
      const page = commentedPage(call.path);
      if (!page) return null;
      const [, , , , ...below] = call.path.split('/');
      const path = ['', 'pages', localIdOf(store.relOf(page)), 'comments', ...below].join('/');
      const answer = await asking.run(person, () => route({ ...call, path }));
      if (answer?.status === 201 && typeof answer.body === 'string')
        said({ id: JSON.parse(answer.body).id, page, isReply: below.at(-1) === 'replies' }, person);
      if (answer && answer.status < 300 && isChange(call.method, below)) changed(page);
      if (answer && typeof answer.body === 'string') answer.body = underTheirNames(answer.body, nameNow);
      return answer;
    },
  };
}

/** Whoever has called themselves somebody else while they wrote is no one else for that. */
function underTheirNames(answer: string, nameNow: (userId: string) => string | undefined): string {
  return JSON.stringify(
    JSON.parse(answer, (key, value) =>
      key === 'user' && value?.id ? { ...value, displayName: nameNow(value.id) ?? value.displayName } : value,
    ),
  );
}

export function followedComments(workspace: Workspace): WorkspaceBelonging {
  const comments = commentsOf(workspace);
  return {
    ...comments.belonging,
    carried: (from, to) => comments.copiedTo(commentsOf(to.workspace), from, to.rel),
  };
}

/** Whether the workspace's people may add to a page's comments. */
export function allowComments(workspace: Workspace, rel: string, isAllowed: boolean): Promise<void> {
  return commentsOf(workspace).setOpen(rel, isAllowed);
}

/** Some questions are sent as a POST, too. */
function isChange(method: string, [id, action]: string[]): boolean {
  return method !== 'GET' && (method !== 'POST' || !id || action !== undefined);
}

const asking = new AsyncLocalStorage<Person>();
const opened = new WeakMap<Workspace, LocalComments>();

/** One for each workspace, since it makes its changes one after another. */
function commentsOf(workspace: Workspace): LocalComments {
  const known =
    opened.get(workspace) ??
    new LocalComments({
      store: workspace.store,
      viewer() {
        const person = asking.getStore();
        return person ? { id: person.id, name: person.displayName } : null;
      },
    });
  opened.set(workspace, known);
  return known;
}

/** The drive path of the page whose comments a request is about. */
export function commentedPage(path: string): string | null {
  const id = /^\/pages\/([^/]+)\/comments(?:\/|$)/.exec(path)?.[1];
  return id ? pathOfPageId(decoded(id)) : null;
}
