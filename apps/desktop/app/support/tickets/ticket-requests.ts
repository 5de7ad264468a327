// What the help centre asks the service. A ticket may carry films: it is sent once, and given time.
import type { NewTicket, SupportTicket } from '#shared/service/support.ts';
import { sentOnce } from '#shared/values/sent-once.ts';
import { ask } from '../../core/service/ask.ts';

/**
 * Ten minutes, 600,000 ms, for requests that carry whole files in their body.
 */
const SENDING = { noRetry: true, timeoutMs: 10 * 60_000 };
/**
 * One instance serves both new tickets and replies. Their keys differ in shape: four parts for a
 * ticket, three for a reply.
 */
const once = sentOnce();

/** Tells files apart without keeping them. */
const known = (files: readonly string[]) => files.map((file) => [file.length, file.slice(-200)]);

/**
 * An answer without items reads as an empty list, so callers needn't check for undefined.
 */
export async function readTickets(signal: AbortSignal): Promise<SupportTicket[]> {
  return (await ask('GET /support/tickets', {}, { signal })).items ?? [];
}

export const readTicket = (ticket: string, signal: AbortSignal): Promise<SupportTicket> =>
  ask('GET /support/tickets/:ticket', { ticket }, { signal });

/**
 * The id handed in by once is spread after the body, so it wins over an id the body might hold.
 * Callers get the public id alone.
 */
export const fileTicket = async (body: NewTicket): Promise<string> =>
  once([body.category, body.subject, body.description, known(body.screenshots)], async (id) => {
    return (await ask('POST /support/tickets', {}, { body: { ...body, id }, ...SENDING })).publicId;
  });

/**
 * The ticket is part of the key, so the same words written to two tickets are two different
 * sendings.
 */
export const sendReply = (ticket: string, body: string, attachments: string[]): Promise<unknown> =>
  once([ticket, body, known(attachments)], (id) =>
    ask('POST /support/tickets/:ticket/messages', { ticket }, { body: { body, attachments, id }, ...SENDING }),
  );

/**
 * It isn't repeated by itself either, but it carries no files and so does without the long
 * timeout.
 */
export const reopenTicket = (ticket: string, reason: string): Promise<unknown> =>
  ask('POST /support/tickets/:ticket/reopen', { ticket }, { body: { reason }, noRetry: true });

export const resolveTicket = (ticket: string): Promise<unknown> =>
  ask('POST /support/tickets/:ticket/resolve', { ticket }, { noRetry: true });
