// Everything that the service would send by email or text message. Nothing leaves this computer: people read it at
// "/outbox".
import type { SendMail } from '../service.ts';

export interface Sent {
  /** An email address or a phone number. */
  to: string;
  text: string;
  /** The address in this service that it leads to. */
  link?: string;
  at: Date;
}

const MOST_KEPT = 200;

export class Outbox {
  readonly sent: Sent[] = [];
  readonly #tell: SendMail;

  /** `tell` hears of each message, too. */
  constructor(tell: SendMail = (to, text) => console.log(`To ${to}: ${text}`)) {
    this.#tell = tell;
  }

  /** `link` begins with "/". */
  send(to: string, text: string, link?: string): void {
    this.sent.unshift({ to, text, link, at: new Date() });
    this.sent.splice(MOST_KEPT);
    this.#tell(to, link ? `${text}\n${link}` : text);
  }
}
