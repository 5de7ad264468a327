// A guest makes the first page freely and is asked to make an account before the second.
import { accountFirst } from '../../../core/account/account-first.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { credentialHeaders } from '../../../core/service/api-client.ts';
import type { CurrentUser } from '../../../core/session/session.ts';

/**
 * Asks the person for something, and runs the action once they have given it. `door` names where they asked for it. `goOnAt` is for
 * whoever logs in to an account that they have, as in `SignUpAsk`.
 */
export type AskFirst = (go: () => void, door: string, goOnAt?: () => string) => void;

export interface GuestCreateGateInputs {
  who(): CurrentUser | null;
  /** The person has still to type the code that was sent to their e-mail address. */
  owesCode?(): boolean;
  askCode?: AskFirst;
  /** Asks for an account. */
  ask: AskFirst;
  /** Every guest is asked, also before the first page. */
  accountFirst(): boolean;
  /** Has the guest made a page already? Null when nobody can say. */
  fetchHasRun(): Promise<boolean | null>;
  note(event: string, detail: Record<string, unknown>): void;
}

export interface GuestCreateGate {
  applies(): boolean;
  /** True when it asked: then the asker holds the action. False when the action ran. */
  guard(go: () => void, door: string, goOnAt?: () => string): Promise<boolean>;
}

export function createGuestCreateGate(inputs: () => GuestCreateGateInputs): GuestCreateGate {
  /** The guest who is known to have made a page. */
  let hasMadeOne: string | null = null;

  const owesCode = (): boolean => inputs().askCode !== undefined && inputs().owesCode?.() === true;
  const guest = (): CurrentUser | null => {
    const user = inputs().who();
    return user?.isGuest ? user : null;
  };
  const run = (go: () => void): false => {
    go();
    return false;
  };
  const ask = (detail: object, ...asked: Parameters<AskFirst>): true => {
    inputs().note('ask', { door: asked[1], ...detail });
    inputs().ask(...asked);
    return true;
  };

  return {
    applies: () => guest() !== null || owesCode(),

    async guard(go, door, goOnAt) {
      if (owesCode()) {
        inputs().note('ask-code', { door });
        inputs().askCode!(go, door);
        return true;
      }
      const asked = guest();
      if (!asked) return run(go);
      if (inputs().accountFirst()) return ask({ accountFirst: true }, go, door, goOnAt);
      const hasRun = hasMadeOne === asked.id || (await inputs().fetchHasRun());
      if (hasRun === null) {
        inputs().note('status-unavailable', { door });
        return run(go);
      }
      if (hasRun) hasMadeOne = asked.id;
      // They may have signed up while the service was being asked.
      return hasRun && guest() ? ask({}, go, door, goOnAt) : run(go);
    },
  };
}

export async function fetchGuestHasRun(): Promise<boolean | null> {
  try {
    const response = await fetch(`${apiBase()}/files/guest-page-status`, {
      credentials: 'include',
      headers: credentialHeaders(),
    });
    if (!response.ok) throw new Error(`status ${response.status}`);
    const { isGuest, hasRun } = (await response.json()) ?? {};
    return isGuest === true && Boolean(hasRun);
  } catch (error) {
    log.warn('[guest-gate] status lookup failed', error);
    return null;
  }
}

const log = createLogger('guest');

/** For every gate in the app. */
export const STANDARD_INPUTS: Pick<GuestCreateGateInputs, 'accountFirst' | 'fetchHasRun' | 'note'> = {
  accountFirst,
  fetchHasRun: fetchGuestHasRun,
  note: (event, detail) => log.info(`[guest-gate] ${event}`, detail),
};
