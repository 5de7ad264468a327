// Everything that people have reported, in one list: bugs, questions to support, pages of the feed, answers of the AI, and the
// samples of what the program has no door for. How a bug or a question stands is one record, seen from two sides.
import { createHash } from 'node:crypto';
import { TICKET_STATES, type TicketRecord, type TicketState } from '#shared/service/admin/tickets.ts';
import { BUG_STATUSES, type BugReport, type SupportTicket } from '#shared/service/support.ts';
import { addressOf, type Person } from '../../accounts/people.ts';
import { feedOf, type PageReport } from '../../feed/kept-feed.ts';
import { listedPages } from '../../feed/listed-pages.ts';
import type { World } from '../../serving/area.ts';
import { answerReportsOf } from '../../support/kept-answer-reports.ts';
import { bugsOf } from '../../support/kept-bugs.ts';
import { hasNewWords, type KeptTicket, type KeptTickets } from '../../support/kept-tickets.ts';
import { pageIdOf } from '../../workspaces/page-id.ts';
import { heldPagesOf } from '../gallery/held-pages.ts';
import { touchedOf } from '../touched.ts';
import { pathInAddress, pathNow } from './named-page.ts';
import { sampleReports } from './sample-reports.ts';

export interface Report {
  ticket: TicketRecord;
  /** The drive path of the page that it is about. */
  page: string | null;
  /** Whoever wrote it has kept the staff out of their pages. */
  isClosed?: boolean;
  /** Who wants help with a page, which may be any. */
  asker?: Person | null;
  /** `readAt`: when whoever decides has read it. What was said since is still to be read. */
  setStatus(status: TicketState, readAt?: string): void;
}

/** In the order of the tickets' own. */
const SUPPORT_STATUSES: readonly SupportTicket['status'][] = ['open', 'waiting', 'resolved', 'closed'];

export const isOver = (status: TicketState): boolean => status === 'DONE' || status === 'DISMISSED';

const stateOf = <Status>(statuses: readonly Status[], status: Status): TicketState =>
  TICKET_STATES[statuses.indexOf(status)] ?? 'OPEN';

/** What has the newest words comes first: a question that is asked again is no old one. */
export function allReports(world: World, tickets: KeptTickets): Report[] {
  const answers = answerReportsOf(world).all.map(({ id, messageId, reason, at }) =>
    kept(world, {
      publicId: `AI-${id.toUpperCase()}`,
      kind: 'AI_OUTPUT_REPORT',
      product: 'lumivex',
      createdAt: at,
      metadata: { surface: 'chat', reason },
      sourceType: 'ChatMessage',
      sourceId: messageId,
      sourceDetail: null,
    }),
  );
  const shown = heldPagesOf(world).shown(listedPages(world.workspaces, world.people));
  const inGallery = new Set(shown.map(({ workspace, rel }) => workspace.store.keyOf(rel)));
  const slugOf = (id: string) => world.workspaces.find((one) => one.id === id)?.slug;
  return [
    ...bugsOf(world).all.map((bug) => ofBug(world, bug)),
    ...tickets.all.map((ticket) => ofQuestion(world, tickets, ticket)),
    ...Map.groupBy(feedOf(world).reports, ({ slug }) => slug)
      .values()
      .map((reports) => ofPage(world, reports)),
    ...answers,
    ...sampleReports(slugOf, beganAt(world)).map((ticket) => kept(world, ticket)),
  ]
    .map((report) => asHeld(report, inGallery))
    .sort((a, b) => saidAt(b).localeCompare(saidAt(a)));
}

/** Whether the gallery holds a reported page back is as it is now. */
function asHeld(report: Report, inGallery: ReadonlySet<string>): Report {
  const { ticket, page } = report;
  if (!ticket.metadata?.held || !page || !inGallery.has(page)) return report;
  return { ...report, ticket: { ...ticket, metadata: { ...ticket.metadata, held: false } } };
}

const saidAt = ({ ticket }: Report): string => ticket.askedAgainAt ?? ticket.createdAt;

function ofBug(world: World, bug: BugReport): Report {
  const { publicId, status, product, createdAt, url, description, replyTo, person, metadata } = bug;
  const sender = person === undefined ? undefined : world.people.find('id', person);
  return {
    ticket: {
      publicId,
      kind: 'BUG',
      status: stateOf(BUG_STATUSES, status),
      product,
      createdAt,
      metadata: { ...(url && { url }) },
      text: description,
      sourceType: 'Bug',
      sourceId: publicId,
      sourceDetail: {
        publicId,
        reporterEmail: sender === undefined ? replyTo : (sender?.email ?? ''),
        replyToVerified: sender ? addressOf(sender) !== null : (metadata?.emailVerified ?? true),
      },
    },
    page: pageIn(world, url, createdAt),
    isClosed: bug.allowPageAccess === false,
    asker: sender ?? world.people.confirmed(replyTo),
    setStatus: (next) => bugsOf(world).setStatus(bug, BUG_STATUSES[TICKET_STATES.indexOf(next)]!),
  };
}

function ofQuestion(world: World, tickets: KeptTickets, ticket: KeptTicket): Report {
  const { publicId, status, subject, createdAt, about, messages, owner: id } = ticket;
  const owner = world.people.find('id', id);
  const last = messages.findLast(({ from }) => from === 'person');
  const detail = {
    publicId,
    email: owner?.email ?? '',
    replyToVerified: owner !== null && addressOf(owner) !== null,
  };
  return {
    ticket: {
      publicId,
      kind: 'SUPPORT',
      status: stateOf(SUPPORT_STATUSES, status),
      product: 'lumivex',
      createdAt,
      metadata: { subject },
      ...(last && last.createdAt > createdAt && { askedAgainAt: last.createdAt }),
      text: last?.body ?? '',
      sourceType: 'SupportTicket',
      sourceId: publicId,
      sourceDetail: detail,
    },
    page: pageIn(world, about?.url, createdAt),
    isClosed: about?.accessConsent === false,
    asker: owner,
    setStatus(next, readAt = new Date().toISOString()) {
      tickets.handle(ticket);
      const status = isOver(next) && hasNewWords(ticket, readAt) ? 'OPEN' : next;
      tickets.setStatus(ticket, SUPPORT_STATUSES[TICKET_STATES.indexOf(status)]!);
    },
  };
}

/** The drive path that somebody's address led to when they sent it. */
function pageIn({ workspaces }: World, url: string | undefined, at: string): string | null {
  const path = pathInAddress(url);
  return path && pathNow(workspaces, path, at);
}

/** All that people have said of one page. Once that is dealt with, a new word opens it again. */
function ofPage(world: World, reports: readonly PageReport[]): Report {
  const { slug } = reports[0]!;
  const publicId = `PAGE-${createHash('sha256').update(slug).digest('hex').slice(0, 8).toUpperCase()}`;
  const { status = 'OPEN', at = '' } = decisionOn(world, publicId);
  const open = isOver(status) ? reports.filter((report) => report.at > at) : reports;
  const last = reports.at(-1)!;
  const named = reports.findLast(({ page }) => page);
  const path = named?.page ? pathNow(world.workspaces, named.page, named.at) : null;
  const words = open.flatMap(({ text }) => text || []).join('\n\n') || last.text;
  const ticket = {
    publicId,
    kind: 'PAGE_REPORT',
    product: 'lumivex' as const,
    createdAt: (open[0] ?? last).at,
    metadata: { openReports: open.length, lastReason: last.reason },
    text: [words, last.pageText && `The page said:\n${last.pageText}`].filter(Boolean).join('\n\n'),
    sourceType: 'Page',
    sourceId: path ? pageIdOf(path) : slug,
    sourceDetail: path ? { filePath: path, folder: { workspace: { slug: path.split('/')[0]! } } } : null,
  };
  return kept(world, ticket, isOver(status) && open.length > 0);
}

/** One whose status is kept with what else the staff have changed. */
function kept(world: World, ticket: Omit<TicketRecord, 'status'>, isOpenAgain = false): Report {
  const { publicId, sourceDetail: detail } = ticket;
  const { status = 'OPEN' } = isOpenAgain ? {} : decisionOn(world, publicId);
  const page = detail?.comment?.page ?? detail?.page ?? detail;
  return {
    ticket: { ...ticket, status },
    page: page?.filePath ?? null,
    setStatus: (next, at = new Date().toISOString()) =>
      touchedOf(world).change(`ticket/${publicId}`, { status: next, at }),
  };
}

function decisionOn(world: World, publicId: string): { status?: TicketState; at?: string } {
  return touchedOf(world).of(`ticket/${publicId}`);
}

/** When the service was first asked for its tickets: the samples are as old as that. */
function beganAt(world: World): number {
  const touched = touchedOf(world);
  const at = touched.of('tickets').since;
  if (typeof at === 'number') return at;
  touched.change('tickets', { since: Date.now() });
  return beganAt(world);
}
