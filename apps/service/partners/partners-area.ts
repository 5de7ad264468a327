// The programmes for partners: affiliates, ambassadors and contractors, and what staff do about them. This file only joins them.
import { join } from 'node:path';
import type { Area, Routes, World } from '../serving/area.ts';
import { affiliateRoutes } from './affiliates/affiliate-routes.ts';
import { affiliatesOf } from './affiliates/affiliates-of.ts';
import { affiliateStaffRoutes } from './affiliates/staff-routes.ts';
import { AmbassadorRecords } from './ambassadors/ambassador-records.ts';
import { ambassadorRoutes } from './ambassadors/ambassador-routes.ts';
import { ambassadorSamples } from './ambassadors/ambassador-samples.ts';
import { ambassadorStaffRoutes } from './ambassadors/staff-routes.ts';
import { ContractorRecords } from './contractors/contractor-records.ts';
import { contractorRoutes } from './contractors/contractor-routes.ts';
import { contractorSamples } from './contractors/contractor-samples.ts';
import { contractorStaffRoutes } from './contractors/staff/staff-routes.ts';
import { taskRoutes } from './contractors/task-routes.ts';
import { fileRoutes } from './file-routes.ts';
import { partnerMail } from './partner-mail.ts';
import { storedFilesOf } from './stored-files.ts';

/**
 * Sets up the records of the three programmes, the file store and the mail once, and gives the
 * same instances to the tables of routes, so that what staff change is what partners see. The
 * store comes before the contractors' records because their samples are made with it. Removing a
 * person reaches the records and the store through one listener, and the tables are merged into
 * one at the end.
 */
export async function partnersArea(world: World): Promise<Area> {
  const { options, people, outbox, hiddenPages } = world;
  const folder = join(options.folder, 'partners');
  const files = storedFilesOf(world);
  const contractors = new ContractorRecords(folder, await contractorSamples(folder, files));
  const affiliates = await affiliatesOf(world);
  const ambassadors = new AmbassadorRecords(folder, ambassadorSamples());
  ambassadors.markIn(people);
  const mail = partnerMail({ people, outbox });
  // Whatever keeps something about a person has to be called here; a new kind of records that is
  // left out would keep its data after the account is gone.
  people.onRemoved((person) => {
    contractors.forget(person);
    affiliates.forget(person);
    ambassadors.forget(person);
    files.forget(person);
  });
  const tables: Routes[] = [
    fileRoutes(files),
    contractorRoutes(contractors, files, mail),
    taskRoutes(contractors, files),
    contractorStaffRoutes(contractors, files, mail),
    affiliateRoutes(affiliates, files, hiddenPages),
    affiliateStaffRoutes(affiliates, files, mail),
    ambassadorRoutes(ambassadors),
    ambassadorStaffRoutes(ambassadors, people, mail),
  ];
  // If two tables had the same route, the later one would silently replace the earlier, so the
  // keys must differ.
  return { routes: Object.assign({}, ...tables) };
}
