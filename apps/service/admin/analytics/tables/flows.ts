// The north star, usage, create runs, and what generations have taught.
import type { FlowFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';

export function flowsFigures(_world: World): Partial<RoutesFor<FlowFigureRoutes>> {
  return {};
}
