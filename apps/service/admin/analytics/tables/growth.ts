// Growth, chat, visitors and signing in.
import type { GrowthFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';
import { figures } from '../figures-route.ts';
import { growthOverview } from '../growth/growth-overview.ts';

export function growthFigures(world: World): Partial<RoutesFor<GrowthFigureRoutes>> {
  return {
    'GET /sys-admin/analytics/growth': figures(world, growthOverview),
  };
}
