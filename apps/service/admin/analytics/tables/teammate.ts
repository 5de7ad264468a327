// The teammate’s sheets.
import type { TeammateFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';
import { refusal } from '../../../serving/refusal.ts';
import { historyOf } from '../../received/history-of.ts';
import { staff } from '../../staff-route.ts';
import { figures } from '../figures-route.ts';
import { teammateAds } from '../teammate/ads.ts';
import { teammateFunnel } from '../teammate/funnel.ts';
import { pilotTeams } from '../teammate/pilot.ts';
import { changeNote, noteIn } from '../teammate/pilot-notes.ts';
import { teammateUsage } from '../teammate/usage.ts';
import { teammateWeek2 } from '../teammate/week2.ts';

/**
 * Maps the routes of the teammate's sheets to their handlers. Each read hands its function to
 * `figures`. The one write goes through `staff` with `admin`: it looks the workspace up among the
 * teams of the history, reads the body with `noteIn` and passes the change on to `changeNote`.
 */
export function teammateFigures(world: World): RoutesFor<TeammateFigureRoutes> {
  return {
    'GET /sys-admin/analytics/teammate': figures(world, teammateFunnel),
    'GET /sys-admin/analytics/teammate-pilot': figures(world, pilotTeams),
    'PUT /sys-admin/analytics/teammate-pilot/teams/:workspace': staff('admin', async ({ param, json }) => {
      const team = historyOf(world).teams.find(({ id }) => id === param('workspace'));
      // Checked before the body is read, so an unknown workspace gets 404 whatever was sent with
      // it, and no note is kept for it.
      if (!team) return refusal(404, 'This team isn’t there any more');
      const change = noteIn(await json());
      // Null from `noteIn` ends in 400 with nothing changed.
      return change ? changeNote(world, team, change) : refusal(400, 'This is no note of a team');
    }),
    'GET /sys-admin/analytics/teammate-ads': figures(world, teammateAds),
    'GET /sys-admin/analytics/teammate-usage': figures(world, teammateUsage),
    'GET /sys-admin/analytics/teammate-week2': figures(world, teammateWeek2),
  };
}
