// What the service has switched on for the person. Half a dozen areas want to know it at a start: it is asked for once.
import type { PlatformFlags } from '#shared/service/platform-flags.ts';
import { getAuthToken } from '../session/auth-token.ts';
import { session } from '../session/session.ts';
import { ask } from './ask.ts';

const PATIENCE_MS = 6000;
/** Whoever asks later wants to know what holds by then. */
const ANSWERS_FOR_MS = 5000;

let asked: { by: string | null; token: string | null; answer: Promise<PlatformFlags | null> } | null = null;

/** Null when the answer can't be read; fails when there is none. A caller that has gone meanwhile leaves it alone. */
export function clientFlags(): Promise<PlatformFlags | null> {
  const { user } = session.get();
  const token = getAuthToken();
  // A guest who makes an account keeps the id.
  const by = user && `${user.id} ${user.isGuest === true}`;
  if (asked?.token === token && (asked.by ?? by) === by) {
    // Asked before it was known who it is.
    asked.by = by;
    return asked.answer;
  }
  const answer = ask(
    'GET /platform-flags/client',
    {},
    { credentials: 'include', timeoutMs: PATIENCE_MS, noRetry: true, silent: true },
  );
  const mine = { by, token, answer };
  asked = mine;
  const forget = () => {
    if (asked === mine) asked = null;
  };
  answer.then(() => setTimeout(forget, ANSWERS_FOR_MS), forget);
  return answer;
}
