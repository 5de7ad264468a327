// Insights, mails, advertisements, published sites and their answers.
import type { InsightFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';

export function insightsFigures(_world: World): Partial<RoutesFor<InsightFigureRoutes>> {
  return {};
}
