// Whom a page is about to be shared with, and what is said of the things that go along or stay.
import type { PackageDependency, ShareRole } from '#shared/crypto/share/manifest.ts';
import type { FoundPerson } from '#shared/crypto/share/service-routes.ts';
import type { ShareAnswer, SharePreparation } from '#shared/shell/private-share.ts';
import { emailsInText } from '../../workspaces/settings/members/emails-in-text.ts';

export const PEOPLE_MAX = 20;
export const SHARE_ROLES: readonly ShareRole[] = ['view', 'comment', 'edit'];

export interface PersonRow {
  email: string;
  role: ShareRole;
  /** Both are null until the service has been asked, and for whoever has no account. */
  name: string | null;
  account: string | null;
}

export function addPeople(
  rows: readonly PersonRow[],
  emails: readonly string[],
  role: ShareRole,
  myEmail: string | null,
): PersonRow[] {
  const taken = new Set([...rows.map(({ email }) => email.toLowerCase()), myEmail?.toLowerCase()]);
  const added = emails.flatMap((email): PersonRow[] => {
    const isNew = !taken.has(email.toLowerCase());
    taken.add(email.toLowerCase());
    return isNew ? [{ email, role, name: null, account: null }] : [];
  });
  return [...rows, ...added].slice(0, PEOPLE_MAX);
}

/** Those addresses that the list had no room for. */
export function leftOutOf(
  rows: readonly PersonRow[],
  emails: readonly string[],
  myEmail: string | null,
): string[] {
  const there = new Set([...rows.map(({ email }) => email.toLowerCase()), myEmail?.toLowerCase()]);
  return emails.filter((email) => !there.has(email.toLowerCase()));
}

/** The addresses that are typed to their end, which something else shows to be there, and what remains in the field. */
export function typedPeople(text: string): { emails: string[]; rest: string } {
  const end = Math.max(...[...' ,;\n\t'].map((mark) => text.lastIndexOf(mark))) + 1;
  const emails = emailsInText(text.slice(0, end));
  return { emails, rest: (emails.length ? text.slice(end) : text).trimStart() };
}

export function withFound(rows: readonly PersonRow[], found: readonly FoundPerson[]): PersonRow[] {
  const byEmail = new Map(found.map((person) => [person.email.toLowerCase(), person]));
  return rows.map((row) => {
    const person = byEmail.get(row.email.toLowerCase());
    return person?.userId ? { ...row, name: person.displayName, account: person.userId } : row;
  });
}

export interface Notices {
  /** So many answers to forms stay behind. */
  answersKept: number;
  /** So many links lead to pages that don't travel. */
  linksLeft: number;
  /** So many files from elsewhere go along. */
  carried: number;
  /** So many files and folders can't go along, because of their names or as links. */
  leftOut: number;
}

export function notices({ dependencies }: { dependencies: readonly PackageDependency[] }): Notices {
  const of = (kind: PackageDependency['kind']) => dependencies.filter((one) => one.kind === kind);
  const total = (kind: PackageDependency['kind']) => of(kind).reduce((sum, { count = 0 }) => sum + count, 0);
  return {
    answersKept: total('answers-kept'),
    linksLeft: of('link-not-sent').length,
    carried: of('included-outside').length,
    leftOut: total('left-out'),
  };
}

export function isPreparation(answer: SharePreparation | ShareAnswer): answer is SharePreparation {
  return answer.ok && 'dependencies' in answer;
}
