// How a person sees the workspaces: what is closed to them, and what they may do with the rest.
import { FORM_ROUTES } from '#shared/documents/form-routes.ts';
import { EXPORT_ROUTE } from '#shared/exports/export-route.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isClosedTo } from './closed-places.ts';
import { permissionsBy } from './permissions.ts';
import { isKeptFrom } from './private-folders.ts';
import type { Sight } from './seen-store.ts';
import { roleAt } from './shared-folders.ts';
import { givenAround, isGivenAnswers, sharedRole } from './stored-shares.ts';

/** Requests that change something find nothing in a private folder that somebody was given to read. */
export function sightOf(person: string, workspaces: readonly Workspace[], isReading: boolean): Sight {
  const workspaceOf = (store: LocalStore) => {
    const known = ofStores.get(store) ?? workspaces.find((one) => one.store === store);
    if (known) ofStores.set(store, known);
    return known;
  };
  const onlyReads = (workspace: Workspace, rel: string) =>
    isKeptFrom(person, workspace, rel) && sharedRole(workspace, rel, person) !== 'EDITOR';
  return {
    person,
    shareAt(store, rel) {
      const workspace = workspaceOf(store);
      if (!workspace) return { isGuest: false, within: undefined };
      return { isGuest: !workspace.roles[person], within: givenAround(workspace, rel, person) };
    },
    isClosed(store, rel) {
      const workspace = workspaceOf(store);
      if (!workspace) return false;
      return isClosedTo(person, workspace, rel) || (!isReading && onlyReads(workspace, rel));
    },
    mayWrite(store, rel) {
      const workspace = workspaceOf(store);
      const role = workspace && roleAt(workspace, store.keyOf(rel), { id: person });
      return role !== undefined && role !== 'VIEWER';
    },
    rightsAt(store, rel) {
      const workspace = workspaceOf(store);
      const held = workspace?.roles[person] ?? 'VIEWER';
      if (!workspace || (held !== 'VIEWER' && !isKeptFrom(person, workspace, rel))) return null;
      const effectiveRole = roleAt(workspace, store.keyOf(rel), { id: person });
      if (!effectiveRole) return null;
      return {
        effectiveRole,
        permissions: permissionsBy(effectiveRole, isGivenAnswers(workspace, rel, person)),
      };
    },
  };
}

/** Each request asks, and there are thousands of workspaces. */
const ofStores = new WeakMap<LocalStore, Workspace>();

/** What is sent with other methods and only reads, or judges by itself what may be changed. */
const READS = new RegExp(
  `^/api/v1(?:${EXPORT_ROUTE}|${FORM_ROUTES.answers}|/chat/(?!.*/(?:save|audio)/*$).*|/files/transfer-folder|/items/places|.*/(?:folders/import|folders/drive|media/list|share))$`,
);

export function isReading({ method, url }: Request): boolean {
  return method === 'GET' || READS.test(new URL(url).pathname);
}
