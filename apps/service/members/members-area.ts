// Running a workspace: what it is called, who belongs to it, how others get in, its copies and its end.
import type { Area, World } from '../serving/area.ts';
import { waysInRoutes } from './access-routes.ts';
import { copyRoutes } from './copy-routes.ts';
import { memberRoutes } from './member-routes.ts';
import { settingsRoutes } from './settings-routes.ts';

export function membersArea(world: World): Area {
  return {
    routes: {
      ...settingsRoutes(world),
      ...memberRoutes(world),
      ...waysInRoutes(world),
      ...copyRoutes(world),
    },
  };
}
