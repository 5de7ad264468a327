// The programmes for partners: affiliates, ambassadors and contractors, and what staff do about them. This file only joins them.
import { join } from 'node:path';
import type { Area, Routes, World } from '../serving/area.ts';
import { ContractorRecords } from './contractors/contractor-records.ts';
import { contractorRoutes } from './contractors/contractor-routes.ts';
import { contractorSamples } from './contractors/contractor-samples.ts';
import { taskRoutes } from './contractors/task-routes.ts';
import { fileRoutes } from './file-routes.ts';
import { StoredFiles } from './stored-files.ts';

export async function partnersArea({ options, people }: World): Promise<Area> {
  const folder = join(options.folder, 'partners');
  const files = new StoredFiles(folder);
  const contractors = new ContractorRecords(folder, await contractorSamples(folder, files));
  people.onRemoved((person) => {
    contractors.forget(person);
    files.forget(person);
  });
  const tables: Routes[] = [
    fileRoutes(files),
    contractorRoutes(contractors, files),
    taskRoutes(contractors, files),
  ];
  return { routes: Object.assign({}, ...tables) };
}
