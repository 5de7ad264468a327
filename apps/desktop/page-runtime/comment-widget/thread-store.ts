/** The page's comments, as they were last read, and every change to them. Each change is followed by a fresh reading. */
import type { CommentRoutes } from '#shared/comments/routes.ts';
import type { ServiceAnswer } from '../core/comments/service-access.ts';
import { anchorsOf, type CommentPlace, type CommentThread } from './threads.ts';

export type AskComments = (method: string, path: string, body?: unknown) => Promise<ServiceAnswer>;

/**
 * Sends one change; fails with the service's own words when it refuses. `comment` is the id of the one that the route names, empty
 * where it names none.
 */
export type ChangeComments = <Route extends keyof CommentRoutes>(
  route: Route,
  comment: Route extends `${string}:comment${string}` ? string : '',
  ...body: CommentRoutes[Route] extends { body: infer Body } ? [Body] : []
) => Promise<void>;

export interface ThreadStore {
  readonly threads: CommentThread[];
  readonly state: 'loading' | 'ready' | 'failed';
  /** Nobody may add to them. */
  readonly isClosed: boolean;
  subscribe(heard: () => void): void;
  refresh(): Promise<void>;
  change: ChangeComments;
  create(body: string, place: CommentPlace): Promise<void>;
}

/** `isThere`: the page has the element. What was deleted may have come back since the service was told. */
export function createThreadStore(
  ask: AskComments,
  isThere: (elementId: string) => boolean = () => false,
): ThreadStore {
  const listeners: (() => void)[] = [];
  let reading = 0;
  let state: ThreadStore['state'] = 'loading';
  let threads: CommentThread[] = [];
  let isClosed = false;

  function tell(): void {
    for (const heard of listeners) heard();
  }

  const store: ThreadStore = {
    get threads() {
      return threads;
    },
    get state() {
      return state;
    },
    get isClosed() {
      return isClosed;
    },
    subscribe: (heard) => void listeners.push(heard),
    async refresh() {
      const own = ++reading;
      const answer = await ask(...requestOf('GET /pages/:page/comments')).catch(() => null);
      if (own !== reading) return;
      const list = answer?.ok ? listIn(answer.data) : null;
      // What was read before stays on screen when a later reading fails.
      if (list) {
        threads = list.map((thread) =>
          thread.isDetached && anchorsOf(thread).some(isThere) ? { ...thread, isDetached: false } : thread,
        );
        isClosed = (answer!.data as { commentsWorkspaceEnabled?: boolean }).commentsWorkspaceEnabled === false;
      }
      state = list || threads.length ? 'ready' : 'failed';
      tell();
    },
    async change(route, comment, ...[body]) {
      const answer = await ask(...requestOf(route, comment), body);
      if (!answer.ok) throw new Error(messageIn(answer.data));
      await store.refresh();
    },
    create: (body, place) => store.change('POST /pages/:page/comments', '', { ...place, body }),
  };
  return store;
}

/** The runtime knows the page, and takes what follows its comments in the address. */
export function requestOf(route: keyof CommentRoutes, comment = ''): [method: string, path: string] {
  const [method, path] = route.split(' /pages/:page/comments') as [string, string];
  return [method, path.replace(':comment', () => comment)];
}

function listIn(data: unknown): CommentThread[] | null {
  const list = Array.isArray(data) ? data : (data as { comments?: unknown } | null)?.comments;
  return Array.isArray(list) ? list : null;
}

function messageIn(data: unknown): string {
  const { message } = (data ?? {}) as { message?: unknown };
  return typeof message === 'string' ? message : '';
}
