// What is made, and edited, and talked about.
import type { MakingFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';
import { commentStats } from '../comments/comment-stats.ts';
import { desktopUse } from '../desktop-use/desktop-use.ts';
import { explainerStats } from '../explainers/explainer-stats.ts';
import { feedFunnel } from '../feed-funnel/feed-funnel.ts';
import { figures } from '../figures-route.ts';
import { generationStats } from '../generations/generation-stats.ts';
import { pageEditing } from '../page-editing/page-editing.ts';

/**
 * Joins the six routes about generations, page editing, the feed, the desktop, explainers and
 * comments to the functions that work out their figures. Each function is wrapped by `figures`
 * with the same `world`, and the table adds no logic of its own. Its return type is not Partial,
 * so it is declared to be the whole of MakingFigureRoutes.
 */
export function makingFigures(world: World): RoutesFor<MakingFigureRoutes> {
  return {
    'GET /sys-admin/analytics/generations': figures(world, generationStats),
    'GET /sys-admin/analytics/page-editing': figures(world, pageEditing),
    'GET /sys-admin/analytics/feed-funnel': figures(world, feedFunnel),
    'GET /sys-admin/analytics/desktop-use': figures(world, desktopUse),
    'GET /sys-admin/analytics/explainers': figures(world, explainerStats),
    'GET /sys-admin/analytics/comments': figures(world, commentStats),
  };
}
