// Whom the folders and pages of a workspace are shared with: people, addresses that were invited, and links. It is kept
// with the workspace and goes where it goes.
import { randomUUID } from 'node:crypto';
import { isInside } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { AccessRole } from '#shared/service/access-requests.ts';
import { addressOf, type Person } from '../accounts/people.ts';
import { noteWelcome } from '../gates/removed-people.ts';
import { isBlocked, newCode } from '../gates/workspace-doors.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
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

export interface GivenShare extends Shared {
  /** They have asked for it, and never had a link to it: one that allows more is for others. */
  hasAsked?: boolean | undefined;
}

export interface PersonShare extends GivenShare {
  person: string;
  /** When they got it. Earlier versions of the service noted none. */
  since?: number | undefined;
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
  /** It is again when what it opens comes back from the trash. */
  wasOn?: boolean;
}

export interface SharedItems {
  people: PersonShare[];
  invites: InviteShare[];
  links: LinkShare[];
  /** Those of items in the trash. */
  waiting?: { people: PersonShare[]; invites: InviteShare[] };
}

/** What is shared in the workspace. Whoever changes it calls `keepShares`. */
export function sharesIn(workspace: Workspace): SharedItems {
  return shares.of(workspace);
}

export function keepShares(workspace: Workspace): void {
  shares.keep(workspace);
}

/** The highest role that somebody has at a place by shares alone. */
export function sharedRole(workspace: Workspace, rel: string, person: string): AccessRole | undefined {
  const held = sharesIn(workspace).people.filter((one) => one.person === person && isInside(rel, one.rel));
  return held.find(({ role }) => role === 'EDITOR')?.role ?? held[0]?.role;
}

/** The outermost folder or page around a place in which somebody may write by shares alone. */
export function givenAround(workspace: Workspace, rel: string, person: string): string | undefined {
  const held = sharesIn(workspace).people.filter(
    (one) => one.person === person && one.role === 'EDITOR' && isInside(rel, one.rel),
  );
  return held.map((one) => one.rel).sort((one, other) => one.length - other.length)[0];
}

/** Whether somebody was given the answers that the forms at a place collect. */
export function isGivenAnswers(workspace: Workspace, rel: string, person: string): boolean {
  return sharesIn(workspace).people.some(
    (one) => one.person === person && one.withAnswers && isInside(rel, one.rel),
  );
}

/** Since when somebody has had a place by shares alone: what was taken out of it before that was never theirs. */
export function givenSince(workspace: Workspace, rel: string, person: string): number {
  const held = sharesIn(workspace).people.filter((one) => one.person === person && isInside(rel, one.rel));
  return Math.min(...held.map(({ since = 0 }) => since));
}

/**
 * Whether somebody may be named by their id: they share a workspace, or something in one. That id stands wherever people show what they
 * have made, and whoever adds a stranger sees their address; so strangers are named by that.
 */
export function isKnownTo(asker: Person, { id }: Person, workspaces: readonly Workspace[]): boolean {
  return workspaces.some(
    (one) => one.roles[asker.id] && (one.roles[id] || sharesIn(one).people.some(({ person }) => person === id)),
  );
}

/** Gives or changes a role. Nobody has an item twice, or loses its answers when nothing is said of them. */
export function givePerson(workspace: Workspace, to: Person, given: GivenShare): void {
  const { people } = sharesIn(workspace);
  const share = { ...given, person: to.id };
  const held = people.find(({ rel, person }) => rel === share.rel && person === share.person);
  const { hasAsked, withAnswers = held?.withAnswers } = share;
  if (held) Object.assign(held, share, { hasAsked, withAnswers });
  else people.push({ ...share, since: Date.now() });
  noteWelcome(workspace, to);
  keepShares(workspace);
}

/** The mail is the caller's to send; its link is `/share-invite?token=` and the token. */
export function inviteAddress(workspace: Workspace, share: Shared & { email: string }): InviteShare {
  const { invites } = sharesIn(workspace);
  const held = invites.find(
    ({ rel, email, status }) => rel === share.rel && email === share.email && status === 'pending',
  );
  const withAnswers = share.withAnswers ?? held?.withAnswers;
  const invite = Object.assign(held ?? { token: newCode(24), status: 'pending' as const }, share, {
    withAnswers,
  });
  if (!held) invites.push(invite);
  keepShares(workspace);
  return invite;
}

/** What was shared with an address while nobody had shown that it is theirs is open to its owner from then on. */
export function openInvites(workspaces: readonly Workspace[], person: Person): void {
  for (const workspace of workspaces.filter((one) => !isBlocked(one, person.email))) {
    const waiting = sharesIn(workspace).invites.filter(
      ({ email, status }) => status === 'pending' && email === addressOf(person),
    );
    for (const invite of waiting) {
      invite.status = 'consumed';
      const { rel, by, withAnswers } = invite;
      // Nobody loses a role that they have.
      const role = sharedRole(workspace, rel, person.id) === 'EDITOR' ? 'EDITOR' : invite.role;
      givePerson(workspace, person, { rel, role, by, withAnswers });
    }
  }
}

export function makeLink(workspace: Workspace, share: Shared): LinkShare {
  const link: LinkShare = { ...share, id: randomUUID(), token: newCode(16), status: 'on' };
  sharesIn(workspace).links.push(link);
  keepShares(workspace);
  return link;
}

/**
 * Shares go where their items go. With a deleted one they wait in the trash, where they open nothing: whatever gets its name
 * is nobody's but its maker's, and whoever had the old one has it again when it comes back.
 */
export function followedShares(workspace: Workspace): WorkspaceBelonging {
  function move(from: string, to: string, isGone: boolean): void {
    const shares = sharesIn(workspace);
    const waiting = (shares.waiting ??= { people: [], invites: [] });
    const people = [shares, waiting].flatMap((held) => takeOut(held.people, from));
    const invites = [shares, waiting].flatMap((held) => takeOut(held.invites, from));
    const links = shares.links.filter(({ rel }) => isInside(rel, from));
    const all = [...people, ...invites, ...links];
    if (all.length === 0) return;
    for (const share of all) share.rel = to + share.rel.slice(from.length);
    const now = isGone ? waiting : shares;
    now.people.push(...people);
    now.invites.push(...invites);
    for (const link of links) {
      if (isGone && link.status === 'on') Object.assign(link, { status: 'gone', wasOn: true });
      else if (!isGone && link.wasOn) Object.assign(link, { status: 'on', wasOn: false });
    }
    keepShares(workspace);
  }
  return {
    name: 'shares',
    // Nobody is shut out until the rest has followed.
    turn: 'first',
    moved: (from, to) => move(from, to, isInTrash(to)),
    replaced: (rel, aside) => move(rel, aside, true),
    dropped(rel) {
      const { people, invites, links, waiting } = sharesIn(workspace);
      const all = [people, invites, links, waiting?.people ?? [], waiting?.invites ?? []].flat();
      // Thousands of items go at once when somebody empties the trash.
      if (!all.some((share) => isInside(share.rel, rel))) return;
      for (const list of [people, invites, waiting?.people ?? [], waiting?.invites ?? []])
        takeOut<Shared>(list, rel);
      for (const link of links)
        if (isInside(link.rel, rel)) Object.assign(link, { status: 'gone', wasOn: false });
      keepShares(workspace);
    },
  };
}

function takeOut<Share extends Shared>(list: Share[], place: string): Share[] {
  const taken = list.filter(({ rel }) => isInside(rel, place));
  list.splice(0, list.length, ...list.filter((share) => !taken.includes(share)));
  return taken;
}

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

const shares = keptRecord<SharedItems>(
  'shares.json',
  ({ id }) => structuredClone(SAMPLES[id]) ?? { people: [], invites: [], links: [] },
);
