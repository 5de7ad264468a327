// Growth, chat, visitors and signing in.
import type { GrowthFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';

export function growthFigures(_world: World): Partial<RoutesFor<GrowthFigureRoutes>> {
  return {};
}
