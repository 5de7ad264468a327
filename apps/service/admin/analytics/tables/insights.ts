// Insights, mails, advertisements, published sites and their answers.
import type { InsightFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';
import { adAttribution } from '../ad-attribution/ad-attribution.ts';
import { figures } from '../figures-route.ts';
import { conversionByActivation } from '../insights/conversion.ts';
import { growthAccounting } from '../insights/growth-accounting.ts';
import { headline } from '../insights/headline.ts';
import { campaignRoutes } from '../lifecycle-email/campaign-routes.ts';
import { lifecycleStats } from '../lifecycle-email/lifecycle-stats.ts';
import { publishedSites } from '../published-sites/published-sites.ts';
import { responsesLadder } from '../responses-ladder/responses-ladder.ts';

/**
 * Gathers the routes for insights, mails, advertisements, published sites and answers into one
 * table. Seven entries are functions of a question, wrapped by `figures` with the shared `world`.
 * Those of the campaign come ready made from `campaignRoutes` and are spread in among them.
 */
export function insightsFigures(world: World): RoutesFor<InsightFigureRoutes> {
  // `campaignRoutes` brings routes that change or send something, such as PUT for the sending, so
  // they don't go through `figures`. In an object literal a later key replaces an equal earlier
  // one.
  return {
    'GET /sys-admin/insights/headline': figures(world, headline),
    'GET /sys-admin/insights/conversion': figures(world, conversionByActivation),
    'GET /sys-admin/insights/retention': figures(world, growthAccounting),
    'GET /sys-admin/analytics/lifecycle-email': figures(world, lifecycleStats),
    ...campaignRoutes(world),
    'GET /sys-admin/analytics/ad-attribution': figures(world, adAttribution),
    'GET /sys-admin/analytics/published-sites': figures(world, publishedSites),
    'GET /sys-admin/analytics/responses-ladder': figures(world, responsesLadder),
  };
}
