// The comment widget's routes for a page of the workspace on this computer.
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { LocalUser } from '#shared/shell/local-identity.ts';
import type { CommentChange, LocalComments } from '../../comments/local-comments.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { json, type LocalApiAnswer, notFound } from '../answers.ts';
import { type ApiCall, decoded } from '../api-call.ts';
import { pageFromLocalId } from '../local-id.ts';

export interface CommentRoutesOptions {
  store: LocalStore;
  comments: LocalComments;
  user: () => LocalUser | null;
}

type CommentRoute = (page: string, call: ApiCall, id: string) => Promise<LocalApiAnswer>;

/** Answers `/pages/PAGE/comments[/ID[/ACTION]]`, whatever the method; null for any other path. */
export function commentRoute({ store, comments, user }: CommentRoutesOptions) {
  const change =
    (what: CommentChange): CommentRoute =>
    async (page, call, id) =>
      json(200, await comments.change(page, id, what, call.json()));
  const noSummary: CommentRoute = async () => json(200, { summary: null });

  const routes: Record<string, CommentRoute> = {
    async 'GET mentionable'() {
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
    'PATCH :id': change('edit'),
    'DELETE :id': async (page, _call, id) => json(200, await comments.remove(page, id)),
    'POST :id/replies': async (page, call, id) => json(201, await comments.reply(page, id, call.json())),
    'PATCH :id/resolve': change('resolve'),
    'PATCH :id/anchor-summary': change('summary'),
    'PATCH :id/reanchor': change('reanchor'),
    'POST :id/reactions': change('reaction'),
  };

  return async (call: ApiCall): Promise<LocalApiAnswer | null> => {
    const [, pages, pageId = '', word, id = '', action, ...more] = call.path.split('/');
    if (pages !== 'pages' || word !== 'comments') return null;
    const page = pageFromLocalId(decoded(pageId));
    const isPage = page && isHtmlName(page) && (await store.stat(page))?.type === 'file';
    if (!isPage || more.length) return notFound();
    await store.settle(page);
    const named = action ? undefined : routes[`${call.method} ${id}`];
    const route = named ?? routes[`${call.method} :id${action ? `/${action}` : ''}`];
    return route && (named || id) ? route(page, call, decoded(id)) : notFound();
  };
}
