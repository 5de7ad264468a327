// The six-digit codes that the service sends to email addresses. A developer reads them in the service's output.
import { randomBytes, randomInt } from 'node:crypto';

export type SendMail = (address: string, text: string) => void;

export class MailedCodes {
  readonly #send: SendMail;
  readonly #waiting = new Map<string, { address: string; code: string }>();

  constructor(send: SendMail = (address, text) => console.log(`Mail to ${address}: ${text}`)) {
    this.#send = send;
  }

  /** Answers the token that names the confirmation. */
  send(address: string): string {
    const token = randomBytes(16).toString('hex');
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    this.#waiting.set(token, { address, code });
    this.#send(address, `Your code is ${code}`);
    return token;
  }

  /** The address that a right code was sent to; null for a wrong one. A right one counts once. */
  addressFor(token: string, code: unknown): string | null {
    const waiting = this.#waiting.get(token);
    if (!waiting || waiting.code !== code) return null;
    this.#waiting.delete(token);
    return waiting.address;
  }

  /** The newest one for an address. */
  tokenFor(address: string): string {
    return [...this.#waiting].findLast(([, waiting]) => waiting.address === address)?.[0] ?? '';
  }
}
