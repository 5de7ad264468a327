// The workspaces and who belongs to them: the samples, and those that people made. Their files begin as copies of the
// areas' samples, and are the people's own from then on.
import { randomBytes } from 'node:crypto';
import { cp, mkdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { placeInTrash, TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { POSTS_MEDIA } from '#shared/service/posts.ts';
import type { WorkspaceRole, WorkspaceRow } from '#shared/service/workspace-admin.ts';
import { APP_DIR, type LocalStore } from '../../desktop/main/workspace/local-store.ts';
import type { Person } from '../accounts/people.ts';
import { SeenStore } from '../sharing/seen-store.ts';
import { readKept, writeKept } from './kept-record.ts';

export type Role = WorkspaceRole;

export interface Workspace {
  /** Also names its folder. It stays when the workspace gets another address. */
  id: string;
  /** Its address: the first name in every path. */
  slug: string;
  name: string;
  kind: 'PERSONAL' | 'STANDARD';
  /** By the person's id. */
  roles: Partial<Record<string, Role>>;
  /** When those came who weren't there from the first day. */
  joined?: Record<string, string>;
  /** A data address. */
  avatarUrl?: string | null;
  /** The addresses that it had before, the oldest first. */
  formerSlugs?: readonly string[];
  /** When it gave up each of them: somebody else may have it since. */
  slugsUntil?: Readonly<Record<string, string>>;
  /** When the staff took down all that it had on the web. Until they give it back, its own page isn't there either. */
  publicUnpublishedAt?: string | null;
  store: LocalStore;
  /** Its folder has been made just now. */
  isNew: boolean;
}

/** What is kept of it beside its files. */
export type WorkspaceFacts = Omit<Workspace, 'store' | 'isNew'>;

/** `folder` holds a folder for each, and a list of all. */
export async function openWorkspaces(folder: string, people: readonly Person[]): Promise<Workspace[]> {
  const kept = keptFacts(folder);
  const studio: WorkspaceFacts = {
    id: 'ws-harbour',
    slug: 'harbour',
    name: 'Harbour Studio',
    kind: 'STANDARD',
    roles: { ada: 'OWNER', dana: 'ADMIN', ben: 'EDITOR', chiara: 'VIEWER' },
  };
  const samples = [studio, ...people.map(ownWorkspaceFacts)];
  const known = new Set(kept.map(({ id }) => id));
  const missing = samples.filter(({ id }) => !known.has(id));
  return Promise.all([...kept, ...missing].map((facts) => openWorkspace(folder, facts)));
}

/** Names, addresses and roles outlive the service's restart. To be called after whatever may have changed them. */
export function keepWorkspaces(folder: string, workspaces: readonly Workspace[]): void {
  // Each call asks, and there are thousands of workspaces, some with pictures.
  const changed = workspaces.filter((one) => !isAsKept(one, lastKept.get(one)));
  if (changed.length === 0 && workspaces.length === countKept.get(workspaces)) return;
  writeKept(
    join(folder, LIST),
    workspaces.map(({ store, isNew, ...facts }): WorkspaceFacts => facts),
  );
  for (const one of changed) lastKept.set(one, copied(one));
  countKept.set(workspaces, workspaces.length);
}

/** Their facts are texts, and lists and records of texts. */
function copied({ store, isNew, ...facts }: Workspace): WorkspaceFacts {
  const copies = Object.entries(facts).map(([name, fact]) => [
    name,
    Array.isArray(fact) ? [...fact] : fact && typeof fact === 'object' ? { ...fact } : fact,
  ]);
  return Object.fromEntries(copies);
}

function isAsKept({ store, isNew, ...now }: Workspace, before: WorkspaceFacts | undefined): boolean {
  if (!before) return false;
  const names = Object.keys(now) as (keyof WorkspaceFacts)[];
  return (
    names.length === Object.keys(before).length &&
    names.every((name) => now[name] === before[name] || holdSame(now[name], before[name]))
  );
}

function holdSame(one: unknown, other: unknown): boolean {
  if (!one || !other || typeof one !== 'object' || typeof other !== 'object') return false;
  const [now, before] = [one, other] as Record<string, unknown>[];
  const names = Object.keys(now!);
  return names.length === Object.keys(before!).length && names.every((name) => now![name] === before![name]);
}

/** Everybody has one to themselves. */
export function openOwnWorkspace(folder: string, person: Person): Promise<Workspace> {
  return openWorkspace(folder, ownWorkspaceFacts(person));
}

export function ownWorkspaceName({ displayName }: Person): string {
  return `${displayName.split(' ')[0]}'s pages`;
}

/** The person hasn't called their workspace anything else. */
export function isOwnWorkspaceName(name: string): boolean {
  return /^[^ ]*'s pages$/.test(name);
}

export async function openWorkspace(folder: string, facts: WorkspaceFacts): Promise<Workspace> {
  const root = folderOf(folder, facts.id);
  const isNew = (await mkdir(root, { recursive: true })) !== undefined;
  return { ...facts, store: storeAt(root, facts.slug, Object.keys(facts.roles)[0]!), isNew };
}

/** An id that no workspace has or had, for a new one at this address: what belonged to an earlier one there is nobody's. */
export function newWorkspaceId(slug: string): string {
  return `ws-${slug}-${randomBytes(8).toString('hex')}`;
}

/** All paths in the workspace begin with the new address from now on. */
export function giveAddress(workspace: Workspace, slug: string): void {
  workspace.formerSlugs = [...(workspace.formerSlugs ?? []), workspace.slug];
  workspace.slugsUntil = { ...workspace.slugsUntil, [workspace.slug]: new Date().toISOString() };
  workspace.slug = slug;
  workspace.store.rules.slug = slug;
}

/** `samples` are folders with a folder for each workspace. */
export async function fillNewWorkspaces(workspaces: readonly Workspace[], samples: readonly string[]) {
  for (const { id, store } of workspaces.filter(({ isNew }) => isNew)) {
    for (const sample of samples) {
      const files = folderOf(sample, id);
      if (await stat(files).catch(() => null)) await cp(files, store.root, { recursive: true });
    }
  }
}

/** A workspace as the app knows it. */
export function summaryFor(
  person: Person,
  { id, slug, name, kind, roles, avatarUrl = null, publicUnpublishedAt = null }: Workspace,
): WorkspaceRow {
  const role = roles[person.id]!;
  const memberCount = Object.keys(roles).length;
  const permissions: Record<string, boolean> =
    role === 'OWNER' || role === 'ADMIN' ? { 'clone-workspace': true } : {};
  const facts = { id, slug, name, publicId: id, role, kind, memberCount, avatarUrl, permissions };
  return { ...facts, publicUnpublishedAt };
}

const LIST = '.made.json';
const lastKept = new WeakMap<Workspace, WorkspaceFacts>();
const countKept = new WeakMap<readonly Workspace[], number>();

function keptFacts(folder: string): WorkspaceFacts[] {
  const list = readKept<(Omit<WorkspaceFacts, 'id'> & { id?: string })[]>(join(folder, LIST)) ?? [];
  return list.map((facts) => ({ ...facts, id: facts.id ?? `ws-${facts.slug}` }));
}

function folderOf(folder: string, id: string): string {
  return join(folder, id.replace(/^ws-/, ''));
}

function ownWorkspaceFacts(person: Person): WorkspaceFacts {
  const { id } = person;
  const name = ownWorkspaceName(person);
  return { id: `ws-${id}`, slug: id, name, kind: 'PERSONAL', roles: { [id]: 'OWNER' } };
}

/** What is deleted counts as deleted by the workspace's first person. */
function storeAt(root: string, slug: string, person: string): LocalStore {
  return new SeenStore(root, {
    rules: { slug, shownDotNames: [TRASH_FOLDER, '.data', '.chat', POSTS_MEDIA] },
    /** The wrapper keeps the chain of folders above the item. */
    placeInTrash: (rel) => placeInTrash(rel, person, Date.now()),
    begunMoves: join(root, APP_DIR, 'begun-moves.json'),
  });
}
