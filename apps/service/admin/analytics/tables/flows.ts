// The north star, usage, create runs, and what generations have taught.
import type { FlowFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';
import { createFlows } from '../create-flows/create-flows.ts';
import { createRuns, runReplay } from '../create-flows/runs.ts';
import { dataQuality } from '../data-quality/data-quality.ts';
import { figures } from '../figures-route.ts';
import { northStar } from '../north-star/north-star.ts';
import { powerUsers } from '../power-users/power-users.ts';
import { productUsage } from '../product-usage/product-usage.ts';
import { usageTrends } from '../product-usage/usage-trends.ts';

/**
 * Joins eight GET routes of the admin's analytics to the functions that work out their figures.
 * `figures` wraps each of those together with the one `world` handed in; the table itself does no
 * counting. The return type is Partial, so the compiler stays silent when a route of
 * FlowFigureRoutes has no entry here.
 */
export function flowsFigures(world: World): Partial<RoutesFor<FlowFigureRoutes>> {
  // The paths `run` and `runs` differ by one letter: runReplay answers the first, createRuns the
  // second.
  return {
    'GET /sys-admin/analytics/north-star': figures(world, northStar),
    'GET /sys-admin/analytics/power-users': figures(world, powerUsers),
    'GET /sys-admin/analytics/product-usage': figures(world, productUsage),
    'GET /sys-admin/analytics/usage-trends': figures(world, usageTrends),
    'GET /sys-admin/analytics/create-flows': figures(world, createFlows),
    'GET /sys-admin/analytics/create-flows/run': figures(world, runReplay),
    'GET /sys-admin/analytics/create-flows/runs': figures(world, createRuns),
    'GET /sys-admin/analytics/data-quality': figures(world, dataQuality),
  };
}
