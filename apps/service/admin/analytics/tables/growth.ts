// Growth, chat, visitors and signing in.
import type { GrowthFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';
import { chatStats } from '../chat/chat-stats.ts';
import { figures } from '../figures-route.ts';
import { growthOverview } from '../growth/growth-overview.ts';
import { signInFlow } from '../sign-in-flow/sign-in-flow.ts';
import { visitorStats } from '../visitors/visitor-stats.ts';

/**
 * Joins the four routes of GrowthFigureRoutes to the functions that work out their answers, each
 * wrapped by `figures` with the same `world`; the return type is not Partial, so the table is
 * declared to be the whole of them.
 */
export function growthFigures(world: World): RoutesFor<GrowthFigureRoutes> {
  return {
    'GET /sys-admin/analytics/growth': figures(world, growthOverview),
    'GET /sys-admin/analytics/chat': figures(world, chatStats),
    'GET /sys-admin/analytics/visitors': figures(world, visitorStats),
    'GET /sys-admin/analytics/sign-in-flow': figures(world, signInFlow),
  };
}
