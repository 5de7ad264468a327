// The main process's end of the lines to the windows' pages.
//
// A page gets its line with a ticket that was written into it when it was served to a window; the ticket works once.
// The line then has a token for the case that the socket drops, and a new one each time it comes back. A page uses
// and hears the channels of its host and no others, whatever its bridge script lets through.
import { randomBytes } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { WindowChannels } from '#shared/shell/window-channels.ts';
import type { PageContents } from '../windows/page-contents.ts';
import type { ChannelAnswers } from './channel-answers.ts';
import type { FromPage, ToPage } from './line-protocol.ts';

/** A page that was served and has not opened its line yet. */
export interface ServedPage {
  /** "http://" and the host with its port. */
  origin: string;
  url: string;
  contents: PageContents;
  channels: WindowChannels;
}

const TICKET_LASTS_MS = 120_000;
const DROPPED_LINE_LASTS_MS = 30_000;
/** The code with which browsers close the sockets of a page that goes. */
const PAGE_LEFT = 1001;

export class WindowLines {
  #answers: ChannelAnswers;
  #tickets = new Map<string, ServedPage>();
  #dropped = new Map<string, PageLine>();

  constructor(answers: ChannelAnswers) {
    this.#answers = answers;
  }

  ticketFor(page: ServedPage): string {
    const ticket = newSecret();
    this.#tickets.set(ticket, page);
    setTimeout(() => this.#tickets.delete(ticket), TICKET_LASTS_MS).unref();
    return ticket;
  }

  /** Takes the ticket or token of a handshake. Null: this page gets no line. */
  admit(query: URLSearchParams, origin: string): PageLine | null {
    const ticket = query.get('ticket') ?? '';
    const page = this.#tickets.get(ticket);
    if (page?.origin === origin) {
      this.#tickets.delete(ticket);
      return new PageLine(page, ticket, this.#answers, (line) => this.#keepDropped(line));
    }
    const token = query.get('token') ?? '';
    const line = this.#dropped.get(token);
    if (line?.page.origin !== origin) return null;
    this.#dropped.delete(token);
    return line;
  }

  #keepDropped(line: PageLine): void {
    this.#dropped.set(line.token, line);
    const { token } = line;
    setTimeout(() => {
      if (!this.#dropped.delete(token)) return;
      line.page.contents.lineEnded(line);
    }, DROPPED_LINE_LASTS_MS).unref();
  }
}

export class PageLine {
  readonly page: ServedPage;
  token = newSecret();
  readonly #ticket: string;
  #answers: ChannelAnswers;
  #hasDropped: (line: PageLine) => void;
  #socket: WebSocket | null = null;
  #unsent: string[] = [];
  /** Questions being answered, and answers that could not be sent yet. */
  #asked = new Set<number>();
  #lastAsked = 0;

  constructor(page: ServedPage, ticket: string, answers: ChannelAnswers, hasDropped: (line: PageLine) => void) {
    this.page = page;
    this.#ticket = ticket;
    this.#answers = answers;
    this.#hasDropped = hasDropped;
  }

  /** The line stands on this socket until the socket closes. */
  open(socket: WebSocket): void {
    this.#socket = socket;
    this.token = newSecret();
    socket.on('message', (data) => this.#hear(String(data)));
    socket.on('error', () => socket.terminate());
    socket.on('close', (code) => {
      if (this.#socket !== socket) return;
      this.#socket = null;
      if (code === PAGE_LEFT) this.page.contents.pageLeft();
      this.#hasDropped(this);
    });
    const driven = this.page.contents.driver !== null;
    socket.send(JSON.stringify({ token: this.token, driven, ticket: this.#ticket } satisfies ToPage));
    for (const text of this.#unsent.splice(0)) socket.send(text);
    this.page.contents.lineOpened(this);
  }

  isOpen(): boolean {
    return this.#socket !== null;
  }

  /** Events of channels that the page may not hear are left out. */
  sendEvent(channel: string, args: unknown[]): void {
    if (!(this.page.channels.receive as ReadonlySet<string>).has(channel)) return;
    this.#say({ event: channel, args });
  }

  /** False when the page can't be reached now. */
  askToSave(): boolean {
    this.#socket?.send(JSON.stringify({ save: true } satisfies ToPage));
    return this.#socket !== null;
  }

  close(): void {
    this.#socket?.close();
  }

  #say(message: ToPage): void {
    const text = JSON.stringify(message);
    if (this.#socket) this.#socket.send(text);
    else this.#unsent.push(text);
  }

  #hear(text: string): void {
    const message = readMessage(text);
    const from = { contents: this.page.contents, topFrame: true };
    const { invoke, send } = this.page.channels as { invoke: ReadonlySet<string>; send: ReadonlySet<string> };
    if (!message) return;
    if ('focused' in message) {
      this.page.contents.looks(message.focused === true, message.shown === true);
    } else if ('leaving' in message) {
      this.page.contents.leaving.tell(message.asks === true);
    } else if ('saved' in message) {
      this.page.contents.saved.tell();
    } else if ('tell' in message) {
      if (send.has(message.tell)) this.#answers.tell(from, message.tell, message.args);
    } else {
      const { ask, channel, args } = message;
      // A page that was away asks again what it has no answer to; what is still being worked on isn't done twice.
      if (this.#asked.has(ask)) return;
      if (ask <= this.#lastAsked) {
        this.#say({ answer: ask, failure: 'The answer was lost' });
        return;
      }
      this.#lastAsked = ask;
      this.#asked.add(ask);
      const answered = invoke.has(channel)
        ? this.#answers.ask(from, channel, args)
        : Promise.reject(new Error(`Unknown IPC channel: ${channel}`));
      answered
        .then(
          (value) => this.#say({ answer: ask, value }),
          (error) =>
            this.#say({ answer: ask, failure: error instanceof Error ? error.message : String(error) }),
        )
        .catch((error) => this.#say({ answer: ask, failure: String(error) }))
        .finally(() => this.#asked.delete(ask));
    }
  }
}

function readMessage(text: string): FromPage | null {
  try {
    const message = JSON.parse(text);
    if (typeof message !== 'object' || message === null) return null;
    if ('focused' in message || 'leaving' in message || 'saved' in message) return message;
    if (!Array.isArray(message.args)) return null;
    if (typeof message.tell === 'string') return message;
    return Number.isInteger(message.ask) && typeof message.channel === 'string' ? message : null;
  } catch {
    return null;
  }
}

function newSecret(): string {
  return randomBytes(24).toString('base64url');
}
