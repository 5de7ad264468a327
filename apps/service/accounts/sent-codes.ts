// The six-digit codes that the service sends to email addresses and phone numbers. Each is good for one purpose, once, for
// a quarter of an hour and for five tries.
import { randomBytes, randomInt } from 'node:crypto';
import type { Outbox } from '../outbox/outbox.ts';
import { refusal } from '../serving/refusal.ts';

/** "confirm": a new account's address; "sign-in": a way in without a password; "own-phone": a number for an account. */
export type CodePurpose = 'confirm' | 'sign-in' | 'phone' | 'own-phone' | 'password';

interface SentCode {
  /** Stands in the message alone: whoever names the code by it may be another than the one who asked for it. */
  mailToken: string;
  purpose: CodePurpose;
  to: string;
  code: string;
  until: number;
  tries: number;
  /** How many were sent there for this purpose since then. */
  sent: { since: number; count: number };
}

const LIFE_MS = 15 * 60_000;
const MOST_TRIES = 5;
/** In a quarter of an hour. Each new code has new tries: who may ask for any number of them finds one in the end. */
const MOST_SENT = 5;

export class SentCodes {
  readonly #outbox: Outbox;
  readonly #now: () => number;
  /** By token, the newest last. Anybody may have codes sent to any number of addresses. */
  readonly #waiting = new Map<string, SentCode>();
  /** Their tokens, by where they were sent for which purpose, and by the tokens that stand in the messages. */
  readonly #tokens = new Map<string, string>();

  constructor(outbox: Outbox, now = Date.now) {
    this.#outbox = outbox;
    this.#now = now;
  }

  /**
   * Answers the token that names the code. `link` is where the message leads, for a token of its own. Whoever was just sent many gets no
   * other: the last one stays.
   */
  send(purpose: CodePurpose, to: string, link?: (token: string) => string): string {
    this.#forgetOld();
    const last = this.tokenFor(purpose, to);
    const before = this.#waiting.get(last)?.sent;
    const isLately = before !== undefined && before.since > this.#now() - LIFE_MS;
    const sent = isLately ? { ...before, count: before.count + 1 } : { since: this.#now(), count: 1 };
    if (sent.count > MOST_SENT) return last;
    const [token, mailToken] = [randomBytes(16).toString('hex'), randomBytes(16).toString('hex')];
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    // Only the last one that was sent is good.
    if (last) this.#drop(last);
    this.#tokens.set(`${purpose} ${to}`, token).set(mailToken, token);
    this.#waiting.set(token, { mailToken, purpose, to, code, until: this.#now() + LIFE_MS, tries: 0, sent });
    this.#outbox.send(to, `Your code is ${code}`, link?.(mailToken));
    return token;
  }

  /** The address or number that a right code was sent to, or the refusal of a wrong one. */
  check(purpose: CodePurpose, given: unknown, code: unknown): string | Response {
    const token = this.#namedByMail(given) ?? String(given);
    const sent = this.#waiting.get(token);
    if (sent?.purpose !== purpose) return refusal(404, 'This code is no longer valid');
    if (sent.until < this.#now()) return refusal(410, 'This code has expired', 'CodeExpired');
    if (sent.tries >= MOST_TRIES) return refusal(429, 'Too many tries', 'TooManyAttempts');
    if (sent.code !== code) {
      sent.tries++;
      return refusal(400, "This isn't the right code", 'WrongCode');
    }
    this.#drop(token);
    return sent.to;
  }

  /** Whether this token of a waiting code has only stood in its message. */
  isFromMail(token: unknown): boolean {
    return this.#namedByMail(token) !== undefined;
  }

  /** Of the newest one; an empty text when there is none. */
  tokenFor(purpose: CodePurpose, to: string): string {
    return this.#tokens.get(`${purpose} ${to}`) ?? '';
  }

  #namedByMail(mailToken: unknown): string | undefined {
    return /^[0-9a-f]{32}$/.test(String(mailToken)) ? this.#tokens.get(String(mailToken)) : undefined;
  }

  #drop(token: string): void {
    const { purpose, to, mailToken } = this.#waiting.get(token)!;
    this.#waiting.delete(token);
    this.#tokens.delete(`${purpose} ${to}`);
    this.#tokens.delete(mailToken);
  }

  /** For a while, whoever comes with one that has expired is told so. */
  #forgetOld(): void {
    for (const [token, { until }] of this.#waiting) {
      if (until > this.#now() - LIFE_MS) return;
      this.#drop(token);
    }
  }
}
