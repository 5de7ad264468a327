// How people and folders come into workspaces: by a link, by asking, and by offers.
import type { Area, World } from '../serving/area.ts';
import { accessRoutes } from './access-routes.ts';
import { deliveryRoutes } from './deliveries.ts';
import { joinRoutes } from './join-routes.ts';
import { transferRoutes } from './transfers.ts';

export function sharingArea(world: World): Area {
  return {
    routes: {
      ...joinRoutes(world),
      ...accessRoutes(world),
      ...transferRoutes(world),
      ...deliveryRoutes(world),
    },
  };
}
