// Whom the folders and pages of a workspace are shared with: people, addresses that were invited, and links. It is kept
// with the workspace and goes where it goes.
import { randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isInside } from '#shared/files/drive-path.ts';
import type { AccessRole } from '#shared/service/access-requests.ts';
import { APP_DIR } from '../../desktop/main/workspace/local-store.ts';
import { addressOf, type Person } from '../accounts/people.ts';
import { newCode } from '../gates/workspace-doors.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

interface Shared {
  /** The item's path below the workspace. */
  rel: string;
  role: AccessRole;
  /** Who shares it, by their id. */
  by: string;
  /** Also the answers that the forms in it collect. */
  withAnswers?: boolean | undefined;
}

export interface PersonShare extends Shared {
  person: string;
}

export interface InviteShare extends Shared {
  email: string;
  token: string;
  status: 'pending' | 'consumed' | 'expired';
}

export interface LinkShare extends Shared {
  id: string;
  token: string;
  status: 'on' | 'off' | 'gone';
}

export interface SharedItems {
  people: PersonShare[];
  invites: InviteShare[];
  links: LinkShare[];
}

/** What is shared in the workspace. Whoever changes it calls `keepShares`. */
export function sharesIn(workspace: Workspace): SharedItems {
  const known = opened.get(workspace) ?? read(workspace) ?? structuredClone(SAMPLES[workspace.id]) ?? empty();
  opened.set(workspace, known);
  return known;
}

export function keepShares(workspace: Workspace): void {
  mkdirSync(join(workspace.store.root, APP_DIR), { recursive: true });
  writeFileSync(fileOf(workspace), JSON.stringify(sharesIn(workspace), null, 1));
}

/** The highest role that somebody has at a place by shares alone. */
export function sharedRole(workspace: Workspace, rel: string, person: string): AccessRole | undefined {
  const held = sharesIn(workspace).people.filter((one) => one.person === person && isInside(rel, one.rel));
  return held.find(({ role }) => role === 'EDITOR')?.role ?? held[0]?.role;
}

/** Whether somebody was given the answers that the forms at a place collect. */
export function isGivenAnswers(workspace: Workspace, rel: string, person: string): boolean {
  return sharesIn(workspace).people.some(
    (one) => one.person === person && one.withAnswers && isInside(rel, one.rel),
  );
}

/** Gives or changes a role. Nobody has an item twice. */
export function givePerson(workspace: Workspace, share: PersonShare): void {
  const { people } = sharesIn(workspace);
  const held = people.find(({ rel, person }) => rel === share.rel && person === share.person);
  if (held) Object.assign(held, share);
  else people.push(share);
  keepShares(workspace);
}

/** The mail is the caller's to send; its link is `/share-invite?token=` and the token. */
export function inviteAddress(workspace: Workspace, share: Shared & { email: string }): InviteShare {
  const { invites } = sharesIn(workspace);
  const held = invites.find(
    ({ rel, email, status }) => rel === share.rel && email === share.email && status === 'pending',
  );
  const invite = Object.assign(held ?? { token: newCode(24), status: 'pending' as const }, share);
  if (!held) invites.push(invite);
  keepShares(workspace);
  return invite;
}

/** What was shared with an address while nobody had shown that it is theirs is open to its owner from then on. */
export function openInvites(workspaces: readonly Workspace[], person: Person): void {
  for (const workspace of workspaces) {
    const waiting = sharesIn(workspace).invites.filter(
      ({ email, status }) => status === 'pending' && email === addressOf(person),
    );
    for (const invite of waiting) {
      invite.status = 'consumed';
      const { rel, by, withAnswers } = invite;
      // Nobody loses a role that they have.
      const role = sharedRole(workspace, rel, person.id) === 'EDITOR' ? 'EDITOR' : invite.role;
      givePerson(workspace, { rel, role, by, withAnswers, person: person.id });
    }
  }
}

export function makeLink(workspace: Workspace, share: Shared): LinkShare {
  const link: LinkShare = { ...share, id: randomUUID(), token: newCode(16), status: 'on' };
  sharesIn(workspace).links.push(link);
  keepShares(workspace);
  return link;
}

/** An item has moved, and what lies in it moved with it. */
export function sharesMoved(workspace: Workspace, from: string, to: string): void {
  const moved = allOf(workspace).filter(({ rel }) => isInside(rel, from));
  for (const share of moved) share.rel = to + share.rel.slice(from.length);
  if (moved.length) keepShares(workspace);
}

/** An item was deleted: whatever gets its name later is nobody's but its maker's. */
export function sharesRemoved(workspace: Workspace, gone: string): void {
  const shares = sharesIn(workspace);
  if (!allOf(workspace).some(({ rel }) => isInside(rel, gone))) return;
  const stays = ({ rel }: Shared) => !isInside(rel, gone);
  shares.people = shares.people.filter(stays);
  shares.invites = shares.invites.filter(stays);
  for (const link of shares.links) if (!stays(link) && link.status === 'on') link.status = 'gone';
  keepShares(workspace);
}

const opened = new WeakMap<Workspace, SharedItems>();
const empty = (): SharedItems => ({ people: [], invites: [], links: [] });

/** Chiara shares her press kit with the others. Its links are in every state that people can meet. */
const KIT = { rel: 'Press kit', role: 'VIEWER', by: 'chiara' } as const;
const SAMPLES: Readonly<Record<string, SharedItems>> = {
  'ws-chiara': {
    people: ['ada', 'ben'].map((person) => ({ ...KIT, person })),
    invites: [
      { ...KIT, token: 'share-sample', email: 'mira.holt@example.com', status: 'pending' },
      { ...KIT, token: 'share-consumed', email: 'ben@lumivex.test', status: 'consumed' },
      { ...KIT, token: 'share-expired', email: 'last.year@example.com', status: 'expired' },
    ],
    links: [
      { ...KIT, id: 'link-press-kit', token: 'press-kit', status: 'on' },
      { ...KIT, id: 'link-off', token: 'link-off', status: 'off' },
      { ...KIT, id: 'link-gone', token: 'link-gone', status: 'gone' },
    ],
  },
};

function allOf(workspace: Workspace): Shared[] {
  const { people, invites, links } = sharesIn(workspace);
  return [...people, ...invites, ...links];
}

function fileOf({ store }: Workspace): string {
  return join(store.root, APP_DIR, 'shares.json');
}

function read(workspace: Workspace): SharedItems | null {
  try {
    return JSON.parse(readFileSync(fileOf(workspace), 'utf8'));
  } catch {
    return null;
  }
}
