// A student who has picked their name goes on to the page with a ticket in its address. The page sends its answers from there,
// and so the service knows whose they are, and whether they may still come.
import { randomBytes } from 'node:crypto';
import type { AnswerOrigin } from '#shared/responses/page-forms.ts';
import type { ClassMember } from '#shared/service/classes.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { classBookOf, classOf, type GivenPage, keepPageUse, nameKey } from './class-book.ts';

const TICKET = 'ticket';

/** The query of the address that a student's name opens. */
export function newTicket(workspace: Workspace, given: GivenPage, { id, name }: ClassMember): string {
  const ticket = randomBytes(18).toString('base64url');
  given.tickets[ticket] = id;
  given.opened[id] ??= new Date().toISOString();
  given.picked = { ...given.picked, [id]: name };
  keepPageUse(workspace, given);
  return `?${new URLSearchParams({ [TICKET]: ticket })}`;
}

export interface Holder {
  given: GivenPage;
  studentId: string;
  origin: AnswerOrigin;
}

/** Whoever sends this answer to a page; null for somebody without a valid ticket to it. */
export function holderOf(workspace: Workspace, page: string, request: Request): Holder | null {
  const ticket = URL.parse(request.headers.get('referer') ?? '')?.searchParams.get(TICKET);
  const isMeant = ({ rel, tickets }: GivenPage) => rel === page && Object.hasOwn(tickets, ticket!);
  const given = ticket && classBookOf(workspace).given.find(isMeant);
  const student = given && studentOf(workspace, given, given.tickets[ticket]!);
  if (!student) return null;
  return { given, studentId: student.id, origin: { displayName: student.name, identityMethod: 'ROSTER' } };
}

/**
 * Whether a page that is on the web for classes alone was closed for all of them: then it takes no answers by another address either.
 * Once somebody has published it again themselves, it is for others, too.
 */
export function isOver(workspace: Workspace, page: string): boolean {
  const own = classBookOf(workspace).given.filter(({ rel }) => rel === page);
  return isForClasses(workspace, page) && own.every(({ closedAt }) => closedAt !== null);
}

export function isForClasses(workspace: Workspace, page: string): boolean {
  const since = sitesOf(workspace).siteOf(page)?.publishedAt;
  const isMeant = ({ rel, forClasses }: GivenPage) => rel === page && forClasses === since;
  return since !== undefined && classBookOf(workspace).given.some(isMeant);
}

/** Whoever was taken out of the class meanwhile, perhaps to be in it again, still has the name that they picked. */
function studentOf(workspace: Workspace, given: GivenPage, id: string): ClassMember | undefined {
  const members = classOf(workspace, given)?.members ?? [];
  const name = given.picked?.[id];
  const picked = name === undefined ? undefined : { id, name };
  return (
    members.find((one) => one.id === id) ??
    (picked && members.find((one) => nameKey(one) === nameKey(picked))) ??
    picked
  );
}

/** Counts an answer to a page for the classes that it was given to. */
export function countAnswer(workspace: Workspace, rel: string, rowId: string, holder: Holder | null): void {
  const used = holder
    ? [holder.given]
    : classBookOf(workspace).given.filter((one) => one.rel === rel && !one.closedAt);
  if (holder) {
    const { answered, rows } = holder.given;
    answered[holder.studentId] = new Date().toISOString();
    rows[holder.studentId] = [...(rows[holder.studentId] ?? []), rowId];
  } else for (const one of used) one.unnamedAnswers++;
  for (const one of used) keepPageUse(workspace, one);
}
