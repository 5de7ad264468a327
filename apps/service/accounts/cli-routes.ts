// Sign-ins that begin in a terminal, or in the teammate's agent, and are approved in a browser.
import { everybody, type Routes, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

/** Who waits for an approval, by the code that they show. There is nobody behind these samples. */
const WAITING: Record<string, 'cli' | 'teammate'> = { 'LUMI-2468': 'cli', 'TEAM-1357': 'teammate' };

export function cliRoutes(): Routes {
  const clientOf = (code: unknown) =>
    Object.hasOwn(WAITING, String(code)) ? WAITING[String(code)] : undefined;
  return {
    'GET /auth/cli/session': everybody(({ query }) => {
      const client = clientOf(query.get('user_code'));
      return client ? { client } : refusal(404, 'Nobody waits with this code');
    }),
    'POST /auth/cli/approve': signedIn(async ({ person, json }) => {
      if (person.isGuest) return refusal(403, 'Guests can’t approve this. Make an account first.');
      return clientOf((await json()).user_code)
        ? { success: true }
        : refusal(410, 'This code has expired. Start the sign-in again where it began.');
    }),
  };
}
