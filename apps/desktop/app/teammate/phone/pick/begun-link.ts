// What was chosen in the sheet for a link that isn't made yet. Whoever closes the sheet too soon finds it there again, for as
// long as the page lives.
import { session } from '../../../core/session/session.ts';
import type { PickOpening } from './opening.ts';

const NOTHING: PickOpening = { sources: [], title: '' };

let begun: { personId: string | undefined; link: PickOpening } | null = null;

/** Nobody finds what somebody else has chosen. */
export function begunLink(): PickOpening {
  return begun && begun.personId === personId() ? begun.link : NOTHING;
}

export function keepBegun(news: Partial<PickOpening>): void {
  begun = { personId: personId(), link: { ...begunLink(), ...news } };
}

/** The link is made. */
export function forgetBegun(): void {
  begun = null;
}

const personId = (): string | undefined => session.get().user?.id;
