// How partners are named to staff, and how they hear of staff's decisions.
import { addressOf } from '../accounts/people.ts';
import type { World } from '../serving/area.ts';

export interface PartnerMail {
  /** Whoever has deleted their account has no name any more. */
  nameOf(personId: string): string;
  /** By mail. Whoever runs the service reads all mails, so there are no sums, reasons or names in it. */
  tell(personId: string, text: string, path: string): void;
}

export function partnerMail({ people, outbox }: Pick<World, 'people' | 'outbox'>): PartnerMail {
  return {
    nameOf: (id) => people.find('id', id)?.displayName ?? 'Deleted account',
    tell(id, text, path) {
      const person = people.find('id', id);
      const email = person && addressOf(person);
      if (email) outbox.send(email, text, path);
    },
  };
}
