// What the help centre asks the service. A ticket may carry films: it is sent once, and given time.
import type { NewTicket, SupportTicket } from '#shared/service/support.ts';
import { ask } from '../../core/service/ask.ts';

const SENDING = { noRetry: true, timeoutMs: 10 * 60_000 };

export async function readTickets(signal: AbortSignal): Promise<SupportTicket[]> {
  return (await ask('GET /support/tickets', {}, { signal })).items ?? [];
}

export const readTicket = (ticket: string, signal: AbortSignal): Promise<SupportTicket> =>
  ask('GET /support/tickets/:ticket', { ticket }, { signal });

export const fileTicket = async (body: NewTicket): Promise<string> =>
  (await ask('POST /support/tickets', {}, { body, ...SENDING })).publicId;

export const sendReply = (ticket: string, body: string, attachments: string[]): Promise<unknown> =>
  ask('POST /support/tickets/:ticket/messages', { ticket }, { body: { body, attachments }, ...SENDING });

export const reopenTicket = (ticket: string, reason: string): Promise<unknown> =>
  ask('POST /support/tickets/:ticket/reopen', { ticket }, { body: { reason }, noRetry: true });

export const resolveTicket = (ticket: string): Promise<unknown> =>
  ask('POST /support/tickets/:ticket/resolve', { ticket }, { noRetry: true });
