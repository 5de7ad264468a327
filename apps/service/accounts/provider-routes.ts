// Signing in through an account elsewhere. The provider's page is one of ours: it asks who one is today.
import { randomBytes } from 'node:crypto';
import type { ProviderRoutes } from '#shared/service/sign-in.ts';
import { everybody, type Routes, type RoutesFor, type World } from '../serving/area.ts';
import { choicePage } from '../serving/choice-page.ts';
import { refusal } from '../serving/refusal.ts';
import { countInvited, invitationRefusal } from './invitations.ts';
import { adoptGuest, welcome } from './own-workspace.ts';
import { PEOPLE, type Person } from './people.ts';
import { redirect } from './sign-in-pages.ts';
import { outOfService } from './suspended.ts';

const NEWCOMER = { firstName: 'Robin', lastName: 'Vale' };

/**
 * Start is asked twice: without `as` it shows the choices, with it the choice is kept under a
 * random code that goes along to the return page. Redeem trades that code for a session. The codes
 * are only in memory, so a restart ends the sign-ins that are under way.
 */
export function providerRoutes(world: World): RoutesFor<ProviderRoutes> & Routes {
  const { people, sessions } = world;
  /** Who was chosen, and for which sign-in, by code. */
  const chosen = new Map<string, { as: string; attempt: string }>();

  return {
    /** Google’s own chooser needs a client of theirs. */
    'GET /auth/oauth/google/one-tap': everybody(() => ({ enabled: false })),
    'GET /auth/oauth/:provider/start': everybody(({ query }) => {
      const [as, attempt] = [query.get('as'), query.get('flowAttempt') ?? ''];
      if (!as) {
        const everyone = [
          ...PEOPLE.map(({ id, displayName }) => ({ id, label: displayName })),
          { id: 'new', label: 'Somebody new' },
          { id: 'nobody', label: 'Cancel' },
        ];
        const choices = everyone.map(({ id, label }) => {
          // Keeps what the query already had: `?flowAttempt=7` becomes `?flowAttempt=7&as=ada`.
          // Without the attempt, redeem would later find that it doesn't match.
          const more = new URLSearchParams(query);
          more.set('as', id);
          return { href: `?${more}`, label };
        });
        return choicePage('Your account elsewhere', 'Who are you today?', choices);
      }
      const code = randomBytes(16).toString('hex');
      // Cancelling keeps nothing, as the return page gets an error then and no code.
      if (as !== 'nobody') chosen.set(code, { as, attempt });
      const back: Record<string, string> = as === 'nobody' ? { error: 'access_denied' } : { code };
      return redirect(`/oauth-return?${new URLSearchParams({ ...back, flowAttempt: attempt })}`);
    }),
    'POST /auth/oauth/redeem': everybody(async ({ json, request, person: asker }) => {
      const { code, attempt } = await json();
      const choice = chosen.get(String(code));
      // Taken out before the attempt is compared, so a code is good for one request, even if that
      // one names the wrong attempt.
      chosen.delete(String(code));
      if (!choice || choice.attempt !== attempt) return refusal(400, 'This sign-in is over. Begin it again.');
      const guest = asker?.isGuest ? asker : null;
      // "new" is no sample's id, so it finds nobody here and goes on to `signUp`, unless the
      // invitation is refused.
      const known = people.sample(choice.as);
      if (!known) return invitationRefusal(world, { person: asker, request }) ?? signUp(guest, request);
      const refused = outOfService(known);
      if (refused) return refused;
      const adopted = await adoptGuest(world, guest, known);
      return sessions.signIn(known, { workspaceSlugRenames: adopted?.renames });
    }),
  };

  async function signUp(guest: Person | null, request: Request): Promise<Response> {
    const person = guest ?? people.addGuest();
    // Six random hex digits, so that two newcomers hardly ever share an address: `find` would
    // answer only the first of them.
    const email = `robin.${randomBytes(3).toString('hex')}@example.test`;
    const displayName = `${NEWCOMER.firstName} ${NEWCOMER.lastName}`;
    // The address counts as confirmed at once, so `change` also calls everybody who listens
    // through `onConfirmed`.
    people.change(person, { email, displayName, isGuest: false, emailVerified: true });
    await welcome(world, person);
    await countInvited(world, request, person);
    return sessions.signIn(person, {
      isNewUser: true,
      guestConverted: guest !== null,
      oauthProfile: NEWCOMER,
    });
  }
}
