// How the product is used, for the staff. This file only joins its tables: a sheet has its line in one of `tables`.
import type { Routes, World } from '../../serving/area.ts';
import { flowsFigures } from './tables/flows.ts';
import { growthFigures } from './tables/growth.ts';
import { insightsFigures } from './tables/insights.ts';
import { makingFigures } from './tables/making.ts';
import { platformFigures } from './tables/platform.ts';
import { teammateFigures } from './tables/teammate.ts';

export function analyticsStaffRoutes(world: World): Routes {
  return {
    ...growthFigures(world),
    ...platformFigures(world),
    ...flowsFigures(world),
    ...makingFigures(world),
    ...teammateFigures(world),
    ...insightsFigures(world),
  } as Routes;
}
