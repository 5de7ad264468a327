// What people share with each other: access to pages, and folders.
import type { Area, World } from '../serving/area.ts';
import { accessRoutes } from './access-routes.ts';
import { deliveryRoutes } from './deliveries.ts';
import { transferRoutes } from './transfers.ts';

export function sharingArea(world: World): Area {
  return {
    routes: {
      ...accessRoutes(world),
      ...transferRoutes(world),
      ...deliveryRoutes(world),
    },
  };
}
