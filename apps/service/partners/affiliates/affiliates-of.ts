/*
 * Makes the affiliates' records of a world in its "partners" folder. The samples are awaited
 * first, because the constructor of `AffiliateRecords` hands them straight to its lists.
 */
import { join } from 'node:path';
import type { World } from '../../serving/area.ts';
import { oneForEach } from '../../serving/one-for-each.ts';
import { storedFilesOf } from '../stored-files.ts';
import { AffiliateRecords } from './affiliate-records.ts';
import { affiliateSamples } from './affiliate-samples.ts';

/** The affiliates of a service, who begin with the samples. */
export const affiliatesOf = oneForEach(async (world: World) => {
  const folder = join(world.options.folder, 'partners');
  return new AffiliateRecords(folder, await affiliateSamples(folder, storedFilesOf(world)));
});
