// "the lease to Ben": what is to be sent, and to whom.
import { parseSendTo } from '#shared/asks/results/send-to.ts';

export interface Receiving {
  userId: string;
  displayName: string;
  /** They have a device that can take a file. */
  canReceive: boolean;
}

export interface TypedSend<Person> {
  /** The words for the file; the whole text where nobody is named. */
  query: string;
  /** Null also for somebody who can't receive. */
  person: Person | null;
  /** The name, as it was typed. */
  typed: string | null;
}

export function typedSend<Person extends Receiving>(
  text: string,
  people: readonly Person[],
): TypedSend<Person> {
  const { query, typed, person } = parseSendTo(text, people);
  return { query, typed, person: person?.canReceive ? person : null };
}
