/** The page's comments, as they were last read, and every change to them. Each change is followed by a fresh reading. */
import type { CommentRoutes } from '#shared/comments/routes.ts';
import { sentOnce } from '#shared/values/sent-once.ts';
import type { ServiceAnswer } from '../core/comments/service-access.ts';
import type { CommentPlace, CommentThread } from './threads.ts';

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
  /** The page has changed: words that are commented on may stand somewhere else. */
  placeAnew(): void;
  change: ChangeComments;
  create(body: string, place: CommentPlace): Promise<void>;
}

/** `placed` answers threads with their places in the page as it is now. */
export function createThreadStore(
  ask: AskComments,
  placed: (threads: readonly CommentThread[]) => CommentThread[] = (all) => [...all],
): ThreadStore {
  const listeners: (() => void)[] = [];
  let reading = 0;
  let state: ThreadStore['state'] = 'loading';
  let told: readonly CommentThread[] = [];
  let threads: CommentThread[] = [];
  let isClosed = false;
  const once = sentOnce();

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
        told = list;
        threads = placed(list);
        isClosed = (answer!.data as { commentsWorkspaceEnabled?: boolean }).commentsWorkspaceEnabled === false;
      }
      state = list || threads.length ? 'ready' : 'failed';
      tell();
    },
    placeAnew() {
      threads = placed(told);
      tell();
    },
    async change(route, comment, ...[body]) {
      const send = async (sent: unknown) => {
        // A browser's own words for a lost connection say nothing to whoever writes.
        const answer = await ask(...requestOf(route, comment), sent).catch(() => null);
        if (!answer?.ok) throw new Error(messageIn(answer?.data));
      };
      if (ADDING.includes(route)) await once([route, comment, body], (id) => send({ ...(body as object), id }));
      else await send(body);
      await store.refresh();
    },
    create: (body, place) => store.change('POST /pages/:page/comments', '', { ...place, body }),
  };
  return store;
}

const ADDING: readonly (keyof CommentRoutes)[] = [
  'POST /pages/:page/comments',
  'POST /pages/:page/comments/:comment/replies',
];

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
