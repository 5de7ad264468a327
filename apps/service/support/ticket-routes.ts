// The help centre: people write to support, and read what is answered. A ticket is its owner's and the staff's; to everybody
// else it isn't there.

import {
  MAX_SCREENSHOTS,
  type NewTicket,
  type SupportTicket,
  TICKET_CATEGORIES,
  type TicketRoutes,
} from '#shared/service/support.ts';
import { isSentId } from '#shared/values/sent-once.ts';
import { type People, type Person, staffRolesOf } from '../accounts/people.ts';
import { type PersonsCall, type Route, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { textIn } from '../serving/text-in.ts';
import { hasNewWords, type KeptTicket, type KeptTickets } from './kept-tickets.ts';
import { answerWithFile, type KeptFile, keepFile, readSentFiles } from './sent-file.ts';

/**
 * Serves the help centre over the kept tickets. Signed-in people list and file their own, and the
 * routes that name a ticket pass through `about`, which lets in its owner and the staff. Filing
 * and replying look for a repeated id first, then at the rate and the contents, and store files
 * before the words that point to them. `readAt` is shared by reading, replying and resolving, so
 * that staff don't settle words they haven't seen. Tickets leave through `shown`, which takes out
 * what is internal.
 */
const LONGEST_SUBJECT = 200;
const LONGEST_TEXT = 20_000;
const EACH_HOUR = 10;
/** With the replies. Each one that is kept is read and written again with every other. */
const WORDS_EACH_HOUR = 60;

export function ticketRoutes(tickets: KeptTickets, people: People): RoutesFor<TicketRoutes> {
  // The kept files stay in the order they were sent, which the routes with an index rely on. If
  // one can't be kept, the whole call fails.
  const keepAll = (files: Parameters<typeof keepFile>[1][]) =>
    Promise.all(files.map((file) => keepFile(tickets.files, file)));
  const fileAt = (files: readonly KeptFile[] | undefined, index: string) => {
    // One or two digits only, so '-1' or 'length' never reach the list. An index past the end
    // gives undefined, and so the same 404.
    const file = /^\d{1,2}$/.test(index) ? files?.[Number(index)] : undefined;
    return file ? answerWithFile(tickets.files, file) : nowhere();
  };

  const isTooOften = (person: Person): boolean => tickets.writtenLately(person) >= WORDS_EACH_HOUR;

  /** When each of the staff has last read a ticket: they answer what they have read. */
  const readAt = new Map<string, string>();
  // Without a reading time the present moment stands in, so nothing counts as new for staff who
  // haven't opened the ticket. The times are in memory alone and are forgotten at a restart.
  const isUnread = (ticket: KeptTicket, { person }: PersonsCall): boolean =>
    hasNewWords(ticket, readAt.get(`${person.id} ${ticket.publicId}`) ?? new Date().toISOString());

  /** For whoever may see the ticket that the path names. Those of others are in the hands of who changes them. */
  function about<Answer>(
    answer: (ticket: KeptTicket, call: PersonsCall, isOwn: boolean) => Answer,
  ): Route<Answer | Response> {
    return signedIn((call): Answer | Response => {
      const ticket = tickets.find(call.param('ticket'));
      const isOwn = ticket?.owner === call.person.id;
      const { isAdmin, isSupport } = staffRolesOf(call.person);
      // A ticket of somebody else gets the same answer as one that doesn't exist, so nobody learns
      // which ids are in use.
      if (!ticket || !(isOwn || isAdmin || isSupport)) return nowhere();
      // This comes before the answer, so it also happens where the change is then refused.
      if (!isOwn && call.request.method !== 'GET') tickets.handle(ticket);
      return answer(ticket, call, isOwn);
    });
  }

  return {
    'GET /support/tickets': signedIn(({ person }) => ({ items: tickets.of(person).map(shown) })),
    'POST /support/tickets': signedIn(async ({ person, json }) => {
      const sentAs = sentIdIn(await json());
      const before = sentAs && tickets.of(person).find((ticket) => ticket.sentAs === sentAs);
      // This stands before the limits, so a repeated call gets its first ticket back even when the
      // hour is used up.
      if (before) return { publicId: before.publicId };
      // ISO times in UTC sort as text in the order of time. With ten tickets since then, the
      // eleventh is refused.
      const since = new Date(Date.now() - 3600_000).toISOString();
      if (
        tickets.of(person).filter(({ createdAt }) => createdAt > since).length >= EACH_HOUR ||
        isTooOften(person)
      )
        return refusal(429, 'That were many questions. Try again in an hour');
      const given = (await json()) as Partial<Record<keyof NewTicket, unknown>>;
      const [subject, text] = [textIn(given.subject, LONGEST_SUBJECT), textIn(given.description, LONGEST_TEXT)];
      if (!subject || !text) return refusal(400, 'Say what it is about, and what has happened');
      const files = readSentFiles(given.screenshots, ['image'], MAX_SCREENSHOTS);
      // All screenshots are read before `keepAll` stores one, so a bad one among them leaves no
      // files behind.
      if (files instanceof Response) return files;
      const category = TICKET_CATEGORIES.find((one) => one === given.category) ?? 'other';
      const facts = {
        accessConsent: given.accessConsent === true,
        url: textIn(given.url, 2000),
        userAgent: textIn(given.userAgent, 500),
        diagnostics: factsIn(given.diagnostics),
      };
      const ticket = { category, subject, about: facts, files: await keepAll(files), sentAs };
      return { publicId: tickets.file(person, ticket, text).publicId };
    }),
    'GET /support/tickets/:ticket': about((ticket, { person }, isOwn): SupportTicket => {
      if (isOwn) return shown(ticket);
      // Only staff come this far, as the owner has returned above. Replying and resolving compare
      // against this time.
      readAt.set(`${person.id} ${ticket.publicId}`, new Date().toISOString());
      return { ...shown(ticket), askedBy: people.find('id', ticket.owner)?.displayName || 'The person' };
    }),
    'POST /support/tickets/:ticket/messages': about(async (ticket, call, isOwn) => {
      const given = await call.json();
      const sentAs = sentIdIn(given);
      // Asked before the status, so a repeated message still succeeds when the ticket was closed
      // after the first one arrived.
      if (sentAs && ticket.messages.some((one) => one.sentAs === sentAs)) return { success: true };
      if (ticket.status === 'resolved' || ticket.status === 'closed')
        return refusal(409, 'This ticket is closed');
      // The limit is for the owner; staff may answer as often as they need.
      if (isOwn && isTooOften(call.person)) return tooMany();
      const files = readSentFiles(given.attachments, ['image', 'video', 'file'], MAX_SCREENSHOTS);
      if (files instanceof Response) return files;
      const text = textIn(given.body, LONGEST_TEXT);
      if (!text && !files.length) return refusal(400, 'There is nothing in it');
      const sent = await keepAll(files);
      // Settled before `write` adds the answer to the messages. If staff read at 10:00, the person
      // writes at 10:05 and staff answer at 10:06, the ticket goes back to open, as the words of
      // 10:05 may still wait.
      const isToBeRead = !isOwn && isUnread(ticket, call);
      tickets.write(ticket, isOwn ? 'person' : 'support', text, sent, sentAs);
      if (isToBeRead) tickets.setStatus(ticket, 'open');
      return { success: true };
    }),
    'POST /support/tickets/:ticket/reopen': about(async (ticket, { json, person }, isOwn) => {
      const reason = textIn((await json()).reason, LONGEST_TEXT);
      if (ticket.status !== 'resolved') return refusal(409, 'Only a resolved ticket can be opened again');
      if (isOwn && isTooOften(person)) return tooMany();
      // The words come first and the status last, so 'open' is what stands in the end.
      if (reason) tickets.write(ticket, isOwn ? 'person' : 'support', reason);
      tickets.setStatus(ticket, 'open');
      return { success: true };
    }),
    'POST /support/tickets/:ticket/resolve': about((ticket, call, isOwn) => {
      if (ticket.status === 'closed') return refusal(409, 'This ticket is closed');
      // Owners may resolve without this check. Staff have to read the ticket again first, which
      // moves their reading time on.
      if (!isOwn && isUnread(ticket, call)) return refusal(409, 'They have written again meanwhile');
      tickets.setStatus(ticket, 'resolved');
      return { success: true };
    }),
    'GET /support/tickets/:ticket/screenshot/:index': about((ticket, call) =>
      fileAt(ticket.files, call.param('index')),
    ),
    'GET /support/tickets/:ticket/message/:message/attachment/:index': about((ticket, call) => {
      // An unknown message has no files, and `fileAt` turns that into a 404.
      const message = ticket.messages.find(({ id }) => id === call.param('message'));
      return fileAt(message?.files, call.param('index'));
    }),
  };
}

function shown({
  owner: _owner,
  about: _about,
  isHandled: _isHandled,
  sentAs: _sentAs,
  files,
  messages,
  ...ticket
}: KeptTicket): SupportTicket {
  // Whatever the parameter doesn't take out by name goes to the client, so a new internal field
  // has to be named there, too. Of the files, only number and kind are told.
  return {
    ...ticket,
    screenshotCount: files.length,
    attachments: files.map(({ kind }) => ({ kind })),
    messages: messages.map(({ files: sent, sentAs: _, ...message }) => ({
      ...message,
      attachmentCount: sent.length,
      attachments: sent.map(({ kind }) => ({ kind })),
    })),
  };
}

/** None of them is an object, which could be of any size. */
function factsIn(given: unknown): object {
  // Object() returns an object as it is but wraps a plain value, so this comparison keeps text,
  // numbers, booleans and null, and drops lists as well. It runs before the cut to twelve, so
  // dropped facts take no place.
  const facts = Object.entries(Object(given)).filter(([, fact]) => Object(fact) !== fact);
  return Object.fromEntries(
    facts.slice(0, 12).map(([name, fact]) => [name, typeof fact === 'string' ? fact.slice(0, 2000) : fact]),
  );
}

/** Whoever has heard no answer sends the same words under the same id once more. */
function sentIdIn({ id }: Record<string, unknown>): string | undefined {
  // A malformed id counts as none: the call goes on, but a repeat of it isn't recognised.
  return isSentId(id) ? id : undefined;
}

function tooMany(): Response {
  return refusal(429, 'That were many messages. Try again in an hour');
}

function nowhere(): Response {
  return refusal(404, 'There is no such ticket');
}
