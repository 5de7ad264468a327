// Getting help: tickets, and reports of what doesn't work, also those of the teammate.
import type { Area, World } from '../serving/area.ts';
import { bugRoutes } from './bug-routes.ts';
import { KeptBugs } from './kept-bugs.ts';
import { KeptTickets } from './kept-tickets.ts';
import { sampleTickets } from './sample-tickets.ts';
import { reportRoutes } from './teammate-reports.ts';
import { ticketRoutes } from './ticket-routes.ts';

export async function supportArea({ options: { folder }, adopted }: World): Promise<Area> {
  const bugs = new KeptBugs(folder);
  const tickets = new KeptTickets(folder, await sampleTickets(folder));
  adopted.push((guest, person) => tickets.pass(guest, person));
  return { routes: { ...ticketRoutes(tickets), ...bugRoutes(bugs), ...reportRoutes(bugs) } };
}
