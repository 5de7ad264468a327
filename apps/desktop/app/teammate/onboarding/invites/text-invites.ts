// Sends each contact an invitation of their own as a text message, one after the other. A link that wasn't sent is stopped.
import { bestPhone, type PhoneContact } from './contacts-calls.ts';

export interface TextStep {
  /** From 0. */
  i: number;
  n: number;
  name: string;
  /** "making" its link, "composing" the message, or what came of it. */
  state: string;
}

export interface TextOutcome {
  name: string;
  /** "sent", "failed", or how else the message has ended. */
  result: string;
  /** Null when there is no link. */
  inviteId: string | null;
}

export interface TextingCalls {
  makeLink(): Promise<{ id: string; url: string }>;
  compose(phone: string, body: string): Promise<string>;
  revoke(inviteId: string): Promise<unknown>;
  remember(inviteId: string, name: string): void;
  body(url: string): string;
  onStep?(step: TextStep): void;
}

/** Fails when no link can be made; the failure has the `outcomes` so far. */
export async function textInvites(
  contacts: readonly PhoneContact[],
  calls: TextingCalls,
  isOver: () => boolean = () => false,
): Promise<TextOutcome[]> {
  const outcomes: TextOutcome[] = [];
  for (const [i, contact] of contacts.entries()) {
    if (isOver()) break;
    const name = contact.name.trim();
    const say = (state: string): void => calls.onStep?.({ i, n: contacts.length, name, state });
    const end = (result: string, inviteId: string | null): void => {
      say(result);
      outcomes.push({ name, result, inviteId });
    };
    const phone = bestPhone(contact.phones);
    if (!phone) {
      end('failed', null);
      continue;
    }
    say('making');
    const link = await calls.makeLink().catch((error: unknown) => {
      end('failed', null);
      throw Object.assign(Object(error), { outcomes });
    });
    if (name) calls.remember(link.id, name);
    say('composing');
    const result = await calls.compose(phone, calls.body(link.url)).catch(() => 'failed');
    if (result !== 'sent') await calls.revoke(link.id).catch(() => {});
    end(result, link.id);
  }
  return outcomes;
}
