// What the main process answers and hears, by channel.

import { Hearers } from '../hearers.ts';
import type { Sender } from '../host.ts';

type Answer = (from: Sender, ...args: unknown[]) => unknown;

export class ChannelAnswers {
  #answers = new Map<string, Answer>();
  #listeners = new Map<string, Hearers<[from: Sender, ...args: unknown[]]>>();

  /**
   * A channel has one answer at most: a second one throws, and the first stays.
   */
  handle(channel: string, answer: Answer): void {
    if (this.#answers.has(channel)) throw new Error(`The channel ${channel} already has an answer`);
    this.#answers.set(channel, answer);
  }

  listen(channel: string, hear: (from: Sender, ...args: unknown[]) => void): void {
    if (!this.#listeners.has(channel)) this.#listeners.set(channel, new Hearers());
    this.#listeners.get(channel)!.add(hear);
  }

  /**
   * Being async, it turns a missing answer, or a throw inside one, into a rejection, which
   * PageLine sends to the page as a failure.
   */
  async ask(from: Sender, channel: string, args: unknown[]): Promise<unknown> {
    const answer = this.#answers.get(channel);
    if (!answer) throw new Error(`Nobody answers the channel ${channel}`);
    return answer(from, ...args);
  }

  /**
   * Without a listener the message is dropped silently; nobody waits for a result here, unlike
   * with ask.
   */
  tell(from: Sender, channel: string, args: unknown[]): void {
    this.#listeners.get(channel)?.tell(from, ...args);
  }
}
