// The tools that help staff to think about growth: a console that argues, and an ad agent. This file only joins them.
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { staffRolesOf } from '../accounts/people.ts';
import type { Area, Routes, World } from '../serving/area.ts';
import { KeptList } from '../serving/kept-list.ts';
import { corvaneRoutes } from './corvane/corvane-routes.ts';
import { kelvoraRoutes } from './kelvora/kelvora-routes.ts';
import { BROTZEIT } from './kelvora/samples/brotzeit.ts';
import { CHORHEFT } from './kelvora/samples/chorheft.ts';
import { tell } from './kelvora/samples/story.ts';

const REASONING_MS = 6000;

export async function growthArea({ options, people }: World): Promise<Area> {
  // The pause can be replaced from outside, so that a test needn't wait six seconds for a step of
  // the script.
  const { folder, reasoningPace = () => wait(REASONING_MS) } = options;
  const companies = new KeptList(join(folder, 'growth', 'companies.json'), [CHORHEFT, BROTZEIT].map(tell));
  // The first person in the list with the admin role counts as the owner.
  const owner = people.all.find((person) => staffRolesOf(person).isAdmin)?.id ?? '';
  const tables: Routes[] = [
    kelvoraRoutes(companies, reasoningPace),
    corvaneRoutes(join(folder, 'growth', 'corvane.json'), owner),
  ];
  // Both tables become one. If they shared a route, the later table would silently replace the
  // earlier one's handler, so their paths have to differ.
  return { routes: Object.assign({}, ...tables) };
}
