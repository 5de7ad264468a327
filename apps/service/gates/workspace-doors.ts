// How people get into each workspace: invitations by email, join codes, the join link, whole email domains, and requests
// that wait for an admin.
import { randomBytes, randomUUID } from 'node:crypto';
import { addressOf, type Person } from '../accounts/people.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';
import { noteWelcome, wasRemoved } from './removed-people.ts';

export interface WorkspaceDoors {
  invites: MailedInvite[];
  codes: JoinCode[];
  requests: JoinRequest[];
  /** The code of the join link; null until an admin has enabled it. People who follow it become viewers. */
  linkCode: string | null;
  /** False: an admin decides about those who follow the link. */
  linkAutoAccept: boolean;
  /** Shown to those who join by a link or a code. */
  confirmation: { message: string; linkUrl: string; linkLabel: string; imageUrl: string | null };
  /** People with an address there join without being asked, once it is on. */
  allowedDomains: string[];
  domainJoinEnabled: boolean;
  /** Addresses in lower case. */
  blocked: string[];
}

export interface MailedInvite {
  id: string;
  token: string;
  email: string;
  role: Role;
  status: 'pending' | 'accepted' | 'revoked';
  createdAt: string;
  lastSentAt: string;
  sendCount: number;
}

export interface JoinCode {
  id: string;
  code: string;
  role: Role;
  label: string;
  /** Null for any number of people. */
  maxUses: number | null;
  uses: number;
  /** False: whoever uses it waits for an admin. */
  autoAccept: boolean;
  status: 'active' | 'revoked';
  createdAt: string;
}

export interface JoinRequest {
  id: string;
  /** The person's id. */
  person: string;
  role: Role;
  /** The `JoinCode` that was used, if any. */
  codeId: string | null;
  createdAt: string;
}

const closed = (): WorkspaceDoors => ({
  invites: [],
  codes: [],
  requests: [],
  linkCode: null,
  linkAutoAccept: true,
  confirmation: { message: '', linkUrl: '', linkLabel: '', imageUrl: null },
  allowedDomains: [],
  domainJoinEnabled: false,
  blocked: [],
});

const doors = keptRecord('doors.json', closed);
/** Those whose ways in somebody has looked at, and may have changed, since they were kept. */
const touched = new WeakSet<Workspace>();
const lastKept = new WeakMap<Workspace, string>();

/** To be asked for right before each change: what was handed out before anything was waited for may not be kept. */
export function doorsOf(workspace: Workspace): WorkspaceDoors {
  touched.add(workspace);
  return doors.of(workspace);
}

/** Links that people were given outlive the service's restart. To be called after whatever may have changed them. */
export function keepDoors(workspaces: readonly Workspace[]): void {
  for (const workspace of workspaces) {
    if (!touched.has(workspace)) continue;
    const text = JSON.stringify(doors.of(workspace));
    if (text !== (lastKept.get(workspace) ?? NONE)) {
      doors.keep(workspace);
      lastKept.set(workspace, text);
    }
    touched.delete(workspace);
  }
}

const NONE = JSON.stringify(closed());

/** Nobody comes in any more: the workspace is about to go. */
export function closeDoors(workspace: Workspace): void {
  Object.assign(doorsOf(workspace), closed());
}

/** Whether the admins keep this address out, whichever way it comes. */
export function isBlocked(workspace: Workspace, email: string | null): boolean {
  return email !== null && doorsOf(workspace).blocked.includes(email.toLowerCase());
}

/** The mail is the caller's to send; its link is `/invite?token=` and the token. */
export function addInvite(workspace: Workspace, email: string, role: Role): MailedInvite {
  const now = new Date().toISOString();
  const invite: MailedInvite = {
    id: randomUUID(),
    token: newCode(24),
    email: email.trim().toLowerCase(),
    role,
    status: 'pending',
    createdAt: now,
    lastSentAt: now,
    sendCount: 1,
  };
  doorsOf(workspace).invites.push(invite);
  return invite;
}

export type JoinCodeWish = Pick<JoinCode, 'role' | 'label' | 'maxUses' | 'autoAccept'>;

/** Its link is `/join/` and the code. */
export function addJoinCode(workspace: Workspace, wish: JoinCodeWish): JoinCode {
  const { role, label, maxUses, autoAccept } = wish;
  const code: JoinCode = {
    id: randomUUID(),
    code: newCode(10),
    role,
    label,
    maxUses,
    uses: 0,
    autoAccept,
    status: 'active',
    createdAt: new Date().toISOString(),
  };
  doorsOf(workspace).codes.push(code);
  return code;
}

/** "spent": the code has let in as many people as it may, or has been revoked. */
export type JoinOutcome = 'joined' | 'asked' | 'blocked' | 'spent';

/**
 * Somebody joins by a code, or asks an admin to let them, as everybody does who was removed before. Nobody loses a role that
 * they have.
 */
export function joinBy(workspace: Workspace, code: JoinCode, person: Person): JoinOutcome {
  if (workspace.roles[person.id]) return 'joined';
  if (isBlocked(workspace, person.email)) return 'blocked';
  if (isSpent(code)) return 'spent';
  if (code.autoAccept && !wasRemoved(workspace, person)) {
    letIn(workspace, person, code.role, code);
    return 'joined';
  }
  ask(workspace, person, code);
  return 'asked';
}

/** Whoever asks again waits no longer than with the first request. */
export function ask(workspace: Workspace, person: Person, code?: JoinCode): JoinRequest {
  const { requests } = doorsOf(workspace);
  const waiting = requests.find((request) => request.person === person.id);
  if (waiting) return Object.assign(waiting, code && { role: code.role, codeId: code.id });
  const request: JoinRequest = {
    id: randomUUID(),
    person: person.id,
    role: code?.role ?? 'VIEWER',
    codeId: code?.id ?? null,
    createdAt: new Date().toISOString(),
  };
  requests.push(request);
  return request;
}

/**
 * An admin's answer. Only a join spends a code, so several people may wait with one that is good for one: false when
 * somebody else was let in with it.
 */
export function decideRequest(workspace: Workspace, request: JoinRequest, isWelcome: boolean): boolean {
  const all = doorsOf(workspace);
  const code = all.codes.find(({ id }) => id === request.codeId);
  if (isWelcome && code?.maxUses != null && code.uses >= code.maxUses) return false;
  all.requests = all.requests.filter((one) => one !== request);
  if (isWelcome) letIn(workspace, { id: request.person }, request.role, code);
  return true;
}

export function isSpent({ status, maxUses, uses }: JoinCode): boolean {
  return status === 'revoked' || (maxUses !== null && uses >= maxUses);
}

/** Lets somebody in at once whose address is at one of the workspace's domains, and confirmed. */
export function joinByDomain(workspace: Workspace, person: Person): boolean {
  const { allowedDomains, domainJoinEnabled } = doorsOf(workspace);
  const domain = addressOf(person)?.split('@')[1];
  const isWelcome =
    domainJoinEnabled &&
    !isBlocked(workspace, person.email) &&
    !wasRemoved(workspace, person) &&
    allowedDomains.includes(domain ?? '');
  if (isWelcome) admit(workspace, person, 'VIEWER');
  return isWelcome;
}

/** Nobody loses rights that they have, and nobody who is in waits for an admin any longer. */
export function admit(workspace: Workspace, person: Pick<Person, 'id'> & Partial<Person>, role: Role): void {
  const { id } = person;
  const all = doorsOf(workspace);
  all.requests = all.requests.filter((one) => one.person !== id);
  noteWelcome(workspace, person);
  const held = workspace.roles[id];
  if (!held) workspace.joined = { ...workspace.joined, [id]: new Date().toISOString() };
  if (!held || RISING.indexOf(held) < RISING.indexOf(role)) workspace.roles[id] = role;
}

const RISING: readonly string[] = ['VIEWER', 'EDITOR', 'ADMIN', 'OWNER'];

function letIn(workspace: Workspace, person: Pick<Person, 'id'>, role: Role, code?: JoinCode): void {
  admit(workspace, person, role);
  if (code) code.uses++;
}

/** Of letters and digits that nobody takes for one another. */
export function newCode(length: number): string {
  const letters = 'abcdefghjkmnpqrstuvwxyz23456789';
  return [...randomBytes(length)].map((byte) => letters[byte % letters.length]).join('');
}
