// Who people are here: signing in, new accounts, invitations, and what each keeps away from.
import type { Area, World } from '../serving/area.ts';
import { cliRoutes } from './cli-routes.ts';
import { codeRoutes } from './code-routes.ts';
import { handoffRoutes } from './handoff-routes.ts';
import { invitationRoutes } from './invitations.ts';
import { newcomerRoutes } from './newcomer-routes.ts';
import { passwordRoutes } from './password-routes.ts';
import { phoneRoutes } from './phone-routes.ts';
import { profileRoutes } from './profile-routes.ts';
import { providerRoutes } from './provider-routes.ts';
import { safetyRoutes } from './safety-routes.ts';
import { signInRoutes } from './sign-in-routes.ts';

/**
 * Gathers the routes of signing in, new accounts, invitations and profiles into one table for the
 * server. All the groups but the terminal one get the same `world`, so a code or session made by
 * one is known to the others. The table is spread together: with two equal keys, the later group
 * would win silently.
 */
export function accountsArea(world: World): Area {
  return {
    routes: {
      ...signInRoutes(world),
      ...newcomerRoutes(world),
      ...passwordRoutes(world),
      ...phoneRoutes(world),
      ...providerRoutes(world),
      ...handoffRoutes(world),
      ...codeRoutes(world),
      ...profileRoutes(world),
      ...invitationRoutes(world),
      ...safetyRoutes(world),
      ...cliRoutes(),
    },
  };
}
