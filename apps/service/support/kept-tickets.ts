// What people have written to support, with the files that they sent along. In a service that people only try the program
// with, seldom anybody reads that at once: after some seconds, a written answer comes.
import { randomBytes, randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { NewTicket, SupportTicket, TicketMessage } from '#shared/service/support.ts';
import type { Person } from '../accounts/people.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';
import type { KeptFile } from './sent-file.ts';

export interface KeptTicket extends Pick<SupportTicket, 'publicId' | 'status' | 'category' | 'subject'> {
  owner: string;
  /** The id that its owner has sent it under. */
  sentAs?: string | undefined;
  createdAt: string;
  updatedAt: string;
  about: Pick<NewTicket, 'accessConsent' | 'url' | 'userAgent' | 'diagnostics'> | null;
  /** Filed with the ticket itself. */
  files: KeptFile[];
  messages: KeptMessage[];
  /** Somebody of the staff has taken it: no answer comes by itself any more. */
  isHandled?: true;
}

export interface KeptMessage extends Pick<TicketMessage, 'id' | 'body' | 'from' | 'createdAt'> {
  sentAs?: string | undefined;
  files: KeptFile[];
}

const ANSWERS_AFTER_MS = 4000;
const HOUR_MS = 3600_000;
/** What is older was left to people. */
const ANSWERS_UNTIL_MS = HOUR_MS;

const ANSWERS = [
  'Thank you for writing. This service is for trying the program, so this answer was written beforehand. You can reply, mark it as resolved, and open it again.',
  'Your reply is here, with all that you sent along. Whoever runs this service can read and answer it; nothing more comes by itself.',
];

/** The person has written more since somebody read it. */
export function hasNewWords({ messages }: KeptTicket, readAt: string): boolean {
  return messages.some(({ from, createdAt }) => from === 'person' && createdAt > readAt);
}

export class KeptTickets {
  readonly #path: string;
  readonly #tickets: KeptTicket[];
  readonly #onFiled: () => void;
  readonly files: string;

  constructor(folder: string, samples: KeptTicket[], onFiled: () => void) {
    this.#onFiled = onFiled;
    this.#path = join(folder, 'support', 'tickets.json');
    this.files = ticketFilesIn(folder);
    const kept = readKept<KeptTicket[]>(this.#path);
    this.#tickets = kept ?? samples;
    if (!kept) this.#keep();
  }

  /** Everybody's; the newest comes first. */
  get all(): KeptTicket[] {
    this.#answerWaiting();
    return this.#tickets.toSorted((a, b) => b.createdAt.localeCompare(a.createdAt));
  }

  /** Those of the person; the one with the newest word comes first. */
  of({ id }: Person): KeptTicket[] {
    this.#answerWaiting();
    return this.#tickets
      .filter(({ owner }) => owner === id)
      .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  }

  find(publicId: string): KeptTicket | undefined {
    this.#answerWaiting();
    return this.#tickets.find((ticket) => ticket.publicId === publicId);
  }

  /** How much they have written within the last hour, in all their tickets. */
  writtenLately({ id }: Person): number {
    const since = new Date(Date.now() - HOUR_MS).toISOString();
    return this.#tickets
      .filter(({ updatedAt, owner }) => updatedAt > since && owner === id)
      .flatMap(({ messages }) => messages)
      .filter(({ from, createdAt }) => from === 'person' && createdAt > since).length;
  }

  file(
    owner: Person,
    ticket: Pick<KeptTicket, 'category' | 'subject' | 'about' | 'files' | 'sentAs'>,
    text: string,
  ): KeptTicket {
    const now = new Date().toISOString();
    const filed: KeptTicket = {
      publicId: `T-${randomBytes(5).toString('hex').toUpperCase()}`,
      owner: owner.id,
      status: 'open',
      createdAt: now,
      updatedAt: now,
      ...ticket,
      messages: [message('person', text, [], now)],
    };
    // What can't be kept isn't there: sent again, it would be taken for what is.
    writeKept(this.#path, [...this.#tickets, filed]);
    this.#tickets.push(filed);
    this.#onFiled();
    return filed;
  }

  write(
    ticket: KeptTicket,
    from: TicketMessage['from'],
    text: string,
    files: KeptFile[] = [],
    sentAs?: string,
  ): void {
    const now = new Date().toISOString();
    ticket.messages.push({ ...message(from, text, files, now), sentAs });
    try {
      this.setStatus(ticket, from === 'person' ? 'open' : 'waiting');
    } catch (error) {
      ticket.messages.pop();
      throw error;
    }
  }

  /** To be called for whatever the staff do with it. */
  handle(ticket: KeptTicket): void {
    ticket.isHandled = true;
    this.#keep();
  }

  setStatus(ticket: KeptTicket, status: SupportTicket['status']): void {
    ticket.status = status;
    ticket.updatedAt = new Date().toISOString();
    this.#keep();
  }

  /** Counted from what stands there, so that a restart loses no answer. */
  #answerWaiting(): void {
    for (const ticket of this.#tickets) {
      const last = ticket.messages.at(-1);
      if (ticket.isHandled || ticket.status !== 'open' || last?.from !== 'person') continue;
      const age = Date.now() - Date.parse(last.createdAt);
      const isDue = age >= ANSWERS_AFTER_MS && age < ANSWERS_UNTIL_MS;
      const given = ticket.messages.filter(({ body }) => ANSWERS.includes(body)).length;
      const answer = ANSWERS[given];
      if (!isDue || !answer) continue;
      this.write(ticket, 'support', answer);
      // Nobody has read it yet.
      this.setStatus(ticket, 'open');
    }
  }

  /** What a guest has written belongs to the account that they have logged in to. */
  pass(guest: Person, person: Person): void {
    const theirs = this.#tickets.filter(({ owner }) => owner === guest.id);
    for (const ticket of theirs) ticket.owner = person.id;
    if (theirs.length > 0) this.#keep();
  }

  #keep(): void {
    writeKept(this.#path, this.#tickets);
  }
}

export function ticketFilesIn(folder: string): string {
  return join(folder, 'support', 'ticket-files');
}

export function message(
  from: TicketMessage['from'],
  body: string,
  files: KeptFile[],
  createdAt: string,
): KeptMessage {
  return { id: randomUUID(), from, body, files, createdAt };
}
