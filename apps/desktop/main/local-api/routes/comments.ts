// The comment widget's routes for a page of the workspace on this computer.
import type { CommentRoutes, PageComment } from '#shared/comments/routes.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { LocalUser } from '#shared/shell/local-identity.ts';
import type { CommentChange, LocalComments } from '../../comments/local-comments.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { json, type LocalApiAnswer, notFound } from '../answers.ts';
import { type ApiCall, decoded } from '../api-call.ts';
import { pageFromLocalId } from '../local-id.ts';
import { whenFollowed } from '../when-followed.ts';

export interface CommentRoutesOptions {
  store: LocalStore;
  comments: LocalComments;
  user: () => LocalUser | null;
}

/**
 * `id` is what follows "/comments/", decoded: a comment's id, the fixed word of a route such as
 * "reconcile", or empty where the path ends before it.
 */
type CommentRoute<Said> = (page: string, call: ApiCall, id: string) => Promise<LocalApiAnswer<Said>>;

/** By what stands behind "/comments/" in the list of routes. */
type CommentTable = {
  /**
   * The keys come from the shared list, so a comment route that is added there doesn't compile
   * until it has a handler here, with the answer type that the list gives it.
   */
  [Route in keyof CommentRoutes as Below<Route>]: CommentRoute<CommentRoutes[Route]['answer']>;
};

/**
 * "PATCH /pages/:page/comments/:comment/resolve" becomes "PATCH :comment/resolve", and "GET
 * /pages/:page/comments" becomes "GET " with its blank at the end, which the lookup below relies
 * on. A route of another shape becomes `never` and drops out of the table.
 */
type Below<Route> = Route extends `${infer Method} /pages/:page/comments/${infer Rest}`
  ? `${Method} ${Rest}`
  : Route extends `${infer Method} /pages/:page/comments`
    ? `${Method} `
    : never;

/** Answers `/pages/PAGE/comments[/ID[/ACTION]]`, whatever the method; null for any other path. */
export function commentRoute({ store, comments, user }: CommentRoutesOptions) {
  // Makes the handler for changes that differ only in their kind; the body goes to the comments as
  // it was sent.
  const change =
    (what: CommentChange): CommentRoute<PageComment> =>
    async (page, call, id) =>
      json(200, await comments.change(page, id, what, call.json()));
  // A plain 200 without a summary; neither the page nor the body is looked at.
  const noSummary: CommentRoute<{ summary: null }> = async () => json(200, { summary: null });

  const table: CommentTable = {
    async 'GET mentionable'() {
      // At most one person, and an empty list when there is no user.
      const person = user();
      return json(200, person ? [{ id: person.id, displayName: person.displayName ?? '' }] : []);
    },
    'POST ui-events': async () => json(200, { ok: true }),
    'POST reconcile': async (page, call) =>
      json(200, await comments.reconcile(page, call.json().presentElementIds)),
    'POST summarize-element': noSummary,
    'POST tasks': noSummary,

    'GET ': async (page) => json(200, await comments.list(page)),
    'POST ': async (page, call) => json(201, await comments.create(page, call.json())),
    'PATCH :comment': change('edit'),
    'DELETE :comment': async (page, _call, id) => json(200, await comments.remove(page, id)),
    'POST :comment/replies': async (page, call, id) => json(201, await comments.reply(page, id, call.json())),
    'PATCH :comment/resolve': change('resolve'),
    'PATCH :comment/anchor-summary': change('summary'),
    'PATCH :comment/reanchor': change('reanchor'),
    'POST :comment/reactions': change('reaction'),
  };
  // The same table under plain string keys, so that a lookup built from the request may come back
  // undefined.
  const routes: Record<string, CommentRoute<unknown> | undefined> = table;

  return async (call: ApiCall): Promise<LocalApiAnswer | null> => {
    // "/pages/P/comments/C/resolve" gives the page id P, the id C and the action "resolve". The
    // first, empty part stands before the leading slash, and anything after the action lands in
    // `more` and ends in a 404.
    const [, pages, pageId = '', word, id = '', action, ...more] = call.path.split('/');
    if (pages !== 'pages' || word !== 'comments') return null;
    const named = pageFromLocalId(decoded(pageId));
    if (!named || !isHtmlName(named) || more.length) return notFound();
    const page = await whenFollowed(store, named);
    // What is said of a page that has just been deleted would be no part of it when it comes back.
    if ((await store.stat(page))?.type !== 'file') return notFound();
    // Fixed words go first: "POST reconcile" is found here, while "PATCH C" isn't and falls
    // through to "PATCH :comment". With an action, the word before it can only be a comment's id.
    const own = action ? undefined : routes[`${call.method} ${id}`];
    const route = own ?? routes[`${call.method} :comment${action ? `/${action}` : ''}`];
    // A DELETE on the bare list finds "DELETE :comment" in the second lookup but has no id, so it
    // is answered 404 and doesn't reach the handler.
    return route && (own || id) ? route(page, call, decoded(id)) : notFound();
  };
}
