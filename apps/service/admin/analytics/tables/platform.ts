// Platform depth, retention, and how long generations take.
import type { PlatformFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';

export function platformFigures(_world: World): Partial<RoutesFor<PlatformFigureRoutes>> {
  return {};
}
