// The staff's queue of all that was reported, and the pages that it is about.
import type { TriageCounts } from '#shared/service/admin/command-center.ts';
import type { RepairEdit, ResolvedPage } from '#shared/service/admin/repair.ts';
import { TICKET_STATES, type TicketRecord } from '#shared/service/admin/tickets.ts';
import type { PersonsCall, Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { roleAt } from '../../sharing/shared-folders.ts';
import { bugsOf } from '../../support/kept-bugs.ts';
import { ticketsOf } from '../../support/tickets-of.ts';
import type { Place } from '../../workspaces/belongings.ts';
import { pageIdOf, pathOfPageId } from '../../workspaces/page-id.ts';
import { staff } from '../staff-route.ts';
import { allReports, isOver, type Report } from './all-reports.ts';
import { moderationRows, supportRow } from './list-rows.ts';
import { pageAt } from './named-page.ts';
import { pageRepair } from './page-repair.ts';

/**
 * Both the length of the list when no limit is asked for and the highest limit that is granted.
 */
const MOST = 200;
/** So much of what was written stands on the list. */
const FIRST_WORDS = 140;
const MOST_EDITS = 50;
/**
 * Counted in characters, for `find` and for `replace` separately.
 */
const MOST_TEXT = 20_000;
const MOST_REASON = 1000;

/**
 * The tickets are fetched once, when the routes are made, while the reports are worked out again
 * for each call. What the staff have read is kept in memory only and is gone after a restart.
 */
export async function ticketStaffRoutes(world: World): Promise<Routes> {
  const { workspaces } = world;
  const tickets = await ticketsOf(world);
  const repair = pageRepair(world);
  // A function and not a value: the PATCH route below looks its ticket up a second time to see
  // what became of the status.
  const all = () => allReports(world, tickets);
  const named = ({ param }: PersonsCall) => all().find(({ ticket }) => ticket.publicId === param('ticket'));

  /** Whether the page was reported, or somebody who may open it wants help with it and lets support look. Anybody can name any page. */
  async function isOpenToStaff({ workspace, rel }: Place): Promise<boolean> {
    const path = workspace.store.keyOf(rel);
    for (const { ticket, page, isClosed, asker } of all()) {
      // A comment report may name a page too, but it is about the comment and so doesn't open the
      // page.
      const isAbout = page && !isClosed && !isOver(ticket.status) && ticket.kind !== 'COMMENT_REPORT';
      // An undefined `asker` means that the report alone is enough. Any other value has to be a
      // person with a role at this very path; an empty one, such as null, opens nothing.
      if (!isAbout || (asker !== undefined && !(asker && roleAt(workspace, path, asker)))) continue;
      // The page is looked up only after the cheaper checks, and compared by workspace and place,
      // not by the address in the report.
      const named = await pageAt(workspaces, page);
      if (named?.workspace === workspace && named.rel === rel) return true;
    }
    return false;
  }

  /** When each of the staff has last read a ticket. */
  const readAt = new Map<string, string>();
  // Keyed by person and ticket, so that what one of the staff has read doesn't count as read by
  // another.
  const reading = ({ person, param }: PersonsCall): string => `${person.id} ${param('ticket')}`;

  return {
    'GET /sys-admin/tickets': staff('support', ({ query }): { items: TicketRecord[] } => {
      // A filter that is absent or empty lets everything through; those that are given must all
      // match exactly.
      const isWanted = ({ ticket }: Report) =>
        (['kind', 'status', 'product'] as const).every(
          (key) => !query.get(key) || query.get(key) === ticket[key],
        );
      // Nothing, 0 and words give 200, "12.9" gives 12, "-5" gives 1 and "900" gives 200.
      const limit = Math.min(Math.max(Math.trunc(Number(query.get('limit'))) || MOST, 1), MOST);
      const found = all().filter(isWanted).slice(0, limit);
      return {
        items: found.map(({ ticket }) => ({ ...ticket, text: ticket.text?.slice(0, FIRST_WORDS) ?? '' })),
      };
    }),
    'GET /sys-admin/tickets/counts': staff('either', (): TriageCounts => {
      // An open ticket gives its kind and any other an empty array, which flatMap drops: filter
      // and map in one step.
      const kinds = all().flatMap(({ ticket: { status, kind } }) => (status === 'OPEN' ? kind : []));
      const [bug, support] = ['BUG', 'SUPPORT'].map((one) => kinds.filter((kind) => kind === one).length);
      return {
        open: kinds.length,
        bug: bug!,
        support: support!,
        moderation: moderationRows(all(), 'OPEN').length,
      };
    }),
    'GET /sys-admin/tickets/:ticket': staff('support', (call) => {
      const report = named(call);
      if (!report) return noTicket();
      // A window that asks for it again by itself has shown nobody anything new.
      if (!call.query.has('again')) readAt.set(reading(call), new Date().toISOString());
      return report.ticket;
    }),
    'PATCH /sys-admin/tickets/:ticket': staff('support', async (call) => {
      // The body is awaited before the ticket is looked up, so the report that gets the status is
      // no older than the request's last byte.
      const wish = (await call.json()).status;
      const status = TICKET_STATES.find((one) => one === wish);
      const report = named(call);
      if (!report) return noTicket();
      if (!status) return refusal(400, 'There is no such status.');
      // The time when this person last opened the ticket goes along, so that later words can be
      // told from those already seen. It is undefined if they haven't opened it since the service
      // started.
      report.setStatus(status, readAt.get(reading(call)));
      // With words that nobody has read it stays open.
      return { success: true, status: named(call)?.ticket.status };
    }),
    'GET /sys-admin/tickets/:ticket/page': staff('support', async (call): Promise<ResolvedPage | Response> => {
      const report = named(call);
      if (!report) return noTicket();
      if (!report.page) return refusal(404, 'This ticket names no page.');
      if (report.isClosed) return refusal(403, 'Whoever wrote this hasn’t let support look into their pages.');
      const place = await pageAt(workspaces, report.page);
      if (!place) return refusal(404, 'The page isn’t there any more.');
      const filePath = place.workspace.store.keyOf(place.rel);
      return { id: pageIdOf(filePath), filePath };
    }),
    'POST /sys-admin/pages/:page/repair': staff('support', async ({ person, param, json }) => {
      const { edits: given, reason, dryRun } = await json();
      const edits = editsIn(given);
      // A reason that isn't text, or is only spaces, becomes empty and is refused below unless
      // this is a dry run.
      const why = typeof reason === 'string' ? reason.trim().slice(0, MOST_REASON) : '';
      if (!edits) return refusal(400, 'Say what to find, what to put there, and in how many places.');
      // Whatever doesn't say that it only wants to look changes something, and is asked for its reason.
      if (dryRun !== true && !why) return refusal(400, 'A reason is required to apply.');
      const place = await pageAt(workspaces, pathOfPageId(param('page')));
      if (!place) return refusal(404, 'There is no such page.');
      // Asked for a dry run as well, because a preview already shows words of the page.
      if (!(await isOpenToStaff(place)))
        return refusal(403, 'No open ticket lets support look into this page.');
      // Only a real `true` makes a dry run. The string "true" counts as applying, here as in the
      // check for a reason above.
      return repair(place, { by: person, edits, reason: why, dryRun: dryRun === true });
    }),
    'GET /sys-admin/support': staff('support', () => ({
      items: all().flatMap((one) => supportRow(one, tickets)),
    })),
    // What their pages have logged is long, and read in the report itself.
    'GET /sys-admin/bugs': staff('admin', () => ({
      items: bugsOf(world).all.map(({ consoleLog: _read, consoleErrors, ...bug }) => ({
        ...bug,
        ...(consoleErrors && { consoleErrors: consoleErrors.slice(0, 1) }),
      })),
    })),
    'GET /sys-admin/moderation': staff('admin', () => ({ items: moderationRows(all()) })),
  };
}

/** Null for what can't be meant. */
function editsIn(given: unknown): RepairEdit[] | null {
  if (!Array.isArray(given) || given.length === 0 || given.length > MOST_EDITS) return null;
  const isText = (text: unknown): text is string => typeof text === 'string' && text.length <= MOST_TEXT;
  const edits = given.map((edit): RepairEdit | null => {
    // Object() turns null or undefined into an empty object, so that taking fields out of it
    // doesn't throw; the edit then fails the text check.
    const { find, replace, count } = Object(edit) as Record<string, unknown>;
    // An empty `find` must not get through: repairedText would match it at the same position again
    // and again, and without a count its loop would not end. An empty `replace` is allowed and
    // deletes.
    if (!isText(find) || !find || !isText(replace)) return null;
    if (count === undefined) return { find, replace };
    // 0, 1.5 and the string "2" are all refused; without a count, all places are changed.
    return Number.isSafeInteger(count) && Number(count) >= 1 ? { find, replace, count: Number(count) } : null;
  });
  // One bad edit refuses the whole list, since a later edit may build on what an earlier one
  // writes.
  return edits.includes(null) ? null : (edits as RepairEdit[]);
}

function noTicket(): Response {
  return refusal(404, 'There is no such ticket.');
}
