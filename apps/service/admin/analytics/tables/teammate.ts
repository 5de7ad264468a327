// The teammate’s sheets.
import type { TeammateFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';

export function teammateFigures(_world: World): Partial<RoutesFor<TeammateFigureRoutes>> {
  return {};
}
