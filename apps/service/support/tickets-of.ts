import type { World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { KeptTickets } from './kept-tickets.ts';
import { sampleTickets } from './sample-tickets.ts';

/** The tickets of a service, which begin with the samples. */
export const ticketsOf = oneForEach(async (world: World) => {
  const { folder } = world.options;
  const samples = await sampleTickets(folder);
  return new KeptTickets(folder, samples, () => world.tellOperators('incident'));
});
