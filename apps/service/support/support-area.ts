// Getting help: tickets, and reports of what doesn't work, also those of the teammate.
import type { Area, World } from '../serving/area.ts';
import { bugRoutes } from './bug-routes.ts';
import { bugsOf } from './kept-bugs.ts';
import { reportRoutes } from './teammate-reports.ts';
import { ticketRoutes } from './ticket-routes.ts';
import { ticketsOf } from './tickets-of.ts';

export async function supportArea(world: World): Promise<Area> {
  const bugs = bugsOf(world);
  const tickets = await ticketsOf(world);
  world.adopted.push((guest, person) => tickets.pass(guest, person));
  return { routes: { ...ticketRoutes(tickets, world.people), ...bugRoutes(bugs), ...reportRoutes(bugs) } };
}
