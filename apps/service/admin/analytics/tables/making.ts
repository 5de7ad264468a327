// What is made, and edited, and talked about.
import type { MakingFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';

export function makingFigures(_world: World): Partial<RoutesFor<MakingFigureRoutes>> {
  return {};
}
