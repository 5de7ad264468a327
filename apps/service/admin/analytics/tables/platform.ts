// Platform depth, retention, and how long generations take.
import type { PlatformFigureRoutes } from '#shared/service/admin/analytics/routes.ts';
import type { RoutesFor, World } from '../../../serving/area.ts';
import { figures } from '../figures-route.ts';
import { genMetricsFile } from '../gen-metrics/export.ts';
import { genMetrics } from '../gen-metrics/gen-metrics.ts';
import { flywheelFunnel } from '../platform-depth/flywheel-funnel.ts';
import { genDepth } from '../platform-depth/gen-depth.ts';
import { retentionCohorts } from '../retention/cohorts.ts';
import { retentionCurves } from '../retention/curves.ts';
import { experimentList } from '../retention/experiments.ts';
import { leakList } from '../retention/leaks.ts';

/**
 * Joins eight routes about platform depth, retention and the length of generations to the
 * functions behind them, each wrapped by `figures` with the same `world`. The functions differ in
 * what they give back: `leakList` gives a promise and `genMetricsFile` a file to be read as text
 * or JSON. The return type is Partial, so a route without an entry here is no type error.
 */
export function platformFigures(world: World): Partial<RoutesFor<PlatformFigureRoutes>> {
  // `gen-metrics` and its export read the same query, `hours` among it, and must go on counting
  // the same generations.
  return {
    'GET /sys-admin/platform-depth/gen-depth': figures(world, genDepth),
    'GET /sys-admin/platform-depth/flywheel-funnel': figures(world, flywheelFunnel),
    'GET /sys-admin/retention/curves': figures(world, retentionCurves),
    'GET /sys-admin/retention/cohorts': figures(world, retentionCohorts),
    'GET /sys-admin/retention/experiments': figures(world, experimentList),
    'GET /sys-admin/retention/leaks': figures(world, leakList),
    'GET /sys-admin/analytics/gen-metrics': figures(world, genMetrics),
    'GET /sys-admin/analytics/gen-metrics/export': figures(world, genMetricsFile),
  };
}
