// The staff's own side of the service. This file only joins its tables; each of their routes is made by `staff`.
import type { Area, Routes, World } from '../serving/area.ts';
import { nudgeForSamples } from './sample-nudges.ts';
import { ticketStaffRoutes } from './tickets/ticket-routes.ts';

export async function adminArea(world: World): Promise<Area> {
  const tables: Routes[] = [await ticketStaffRoutes(world)];
  const end = nudgeForSamples(world);
  return { routes: Object.assign({}, ...tables), end: async () => end() };
}
