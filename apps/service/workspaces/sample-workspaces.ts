// The sample workspaces and who belongs to them. Their files begin as copies of the areas' samples, and are the people's
// own from then on.
import { cp, mkdir, rename, stat } from 'node:fs/promises';
import { dirname, join, relative, sep } from 'node:path';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import type { Person } from '../accounts/people.ts';

export type Role = 'OWNER' | 'EDITOR' | 'VIEWER';

export interface Workspace {
  id: string;
  slug: string;
  name: string;
  kind: 'PERSONAL' | 'STANDARD';
  /** By the person's id. */
  roles: Partial<Record<string, Role>>;
  store: LocalStore;
  /** Its folder has been made just now. */
  isNew: boolean;
}

export type WorkspaceFacts = Omit<Workspace, 'id' | 'store' | 'isNew'>;

/** The permissions of whoever only reads. */
export const READING = {
  ...{ read: true, write: false, create: false, move: false },
  ...{ rename: false, delete: false, publish: false },
};

export async function openWorkspaces(folder: string, people: readonly Person[]): Promise<Workspace[]> {
  const studio = { slug: 'harbour', name: 'Harbour Studio', kind: 'STANDARD' } as const;
  return Promise.all([
    openWorkspace(folder, { ...studio, roles: { ada: 'OWNER', ben: 'EDITOR', chiara: 'VIEWER' } }),
    ...people.map((person) => openOwnWorkspace(folder, person)),
  ]);
}

/** Everybody has one to themselves. */
export function openOwnWorkspace(folder: string, person: Person): Promise<Workspace> {
  const { id } = person;
  return openWorkspace(folder, {
    slug: id,
    name: ownWorkspaceName(person),
    kind: 'PERSONAL',
    roles: { [id]: 'OWNER' },
  });
}

export function ownWorkspaceName({ displayName }: Person): string {
  return `${displayName.split(' ')[0]}'s pages`;
}

export async function openWorkspace(folder: string, facts: WorkspaceFacts): Promise<Workspace> {
  const { slug } = facts;
  const root = join(folder, slug);
  const isNew = (await mkdir(root, { recursive: true })) !== undefined;
  return { ...facts, id: `ws-${slug}`, store: storeAt(root, slug, Object.keys(facts.roles)[0]!), isNew };
}

/** `samples` are folders with a folder for each workspace. */
export async function fillNewWorkspaces(workspaces: readonly Workspace[], samples: readonly string[]) {
  for (const { slug, store } of workspaces.filter(({ isNew }) => isNew)) {
    for (const sample of samples) {
      const files = join(sample, slug);
      if (await stat(files).catch(() => null)) await cp(files, store.root, { recursive: true });
    }
  }
}

/** A workspace as the app knows it. */
export function summaryFor(person: Person, { id, slug, name, kind, roles }: Workspace) {
  const role = roles[person.id];
  const memberCount = Object.keys(roles).length;
  return { id, slug, name, publicId: id, role, kind, memberCount, avatarUrl: null, publicUnpublishedAt: null };
}

/** What is deleted counts as deleted by the workspace's first person. */
function storeAt(root: string, slug: string, person: string): LocalStore {
  return new LocalStore(root, {
    rules: { slug, shownDotNames: [TRASH_FOLDER, '.data', '.chat'] },
    /** The wrapper keeps the chain of folders above the item. */
    async moveToTrash(path) {
      const [first, ...rest] = relative(root, path).split(sep);
      const place = join(root, TRASH_FOLDER, `u-${person}-${Date.now()}-${first}`, ...rest);
      await mkdir(dirname(place), { recursive: true });
      await rename(path, place);
    },
  });
}
