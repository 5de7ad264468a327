// A student who has picked their name goes on to the page with a ticket in its address. The page sends its answers from there,
// and so the service knows whose they are, and whether they may still come.
import { randomBytes } from 'node:crypto';
import type { AnswerOrigin } from '#shared/responses/page-forms.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { classBookOf, classOf, type GivenPage, keepClassBook } from './class-book.ts';

const TICKET = 'ticket';

/** The query of the address that a student's name opens. */
export function newTicket(workspace: Workspace, given: GivenPage, studentId: string): string {
  const ticket = randomBytes(18).toString('base64url');
  given.tickets[ticket] = studentId;
  given.opened[studentId] ??= new Date().toISOString();
  keepClassBook(workspace);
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
  const student = given && classOf(workspace, given)?.members.find(({ id }) => id === given.tickets[ticket]);
  if (!student) return null;
  return { given, studentId: student.id, origin: { displayName: student.name, identityMethod: 'ROSTER' } };
}

/** Counts an answer to a page for the classes that it was given to. */
export function countAnswer(workspace: Workspace, rel: string, rowId: string, holder: Holder | null): void {
  const { given } = classBookOf(workspace);
  if (holder) {
    const { answered, rows } = holder.given;
    answered[holder.studentId] = new Date().toISOString();
    rows[holder.studentId] = [...(rows[holder.studentId] ?? []), rowId];
  } else for (const one of given) if (one.rel === rel && !one.closedAt) one.unnamedAnswers++;
  if (holder || given.some((one) => one.rel === rel)) keepClassBook(workspace);
}
