// How much people can ask for. Who wants to see what happens at the end says so: "usage limit". Guests have three messages.
import { CHAT_GUEST_LIMIT, CHAT_LIMIT } from '#shared/chat/chat-events.ts';
import type { Person } from '../accounts/people.ts';

const GUEST_MESSAGES = 3;

export class UsageLimits {
  readonly #asked = new Map<string, number>();

  /** Null when the message may go. */
  refuse({ id, isGuest }: Person, content: string): Response | null {
    if (isGuest && (this.#asked.get(id) ?? 0) >= GUEST_MESSAGES)
      return refused(403, 'Guests have three messages. Make an account to go on.', { code: CHAT_GUEST_LIMIT });
    if (!/\busage limit\b/i.test(content)) return null;
    const resetsAt = new Date();
    resetsAt.setHours(resetsAt.getHours() + 5, 0, 0, 0);
    return refused(429, 'That is all for today.', { code: CHAT_LIMIT, resetsAt: resetsAt.toISOString() });
  }

  /** A message has been taken. */
  count({ id }: Person): void {
    this.#asked.set(id, (this.#asked.get(id) ?? 0) + 1);
  }
}

function refused(statusCode: number, message: string, more: object): Response {
  return Response.json({ statusCode, message, ...more }, { status: statusCode });
}
