// Whatever a group adds to the staff's routes: to everybody else, it isn't there.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { People } from '../accounts/people.ts';
import type { Area, Call, World } from '../serving/area.ts';
import { adminArea } from './admin-area.ts';

/** Emil has these, too. */
const OF_SUPPORT = /^\w+ \/sys-admin\/(tickets|pages|support)\b/;

let folder: string;
let area: Area;
let people: People;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-staff-rights-'));
  people = new People(join(folder, 'people.json'));
  const nothing = () => {};
  const world = {
    options: { folder },
    people,
    workspaces: [],
    tellOperators: nothing,
    hasOperators: () => false,
  };
  area = await adminArea(world as unknown as World);
});
afterAll(async () => {
  await area.end?.();
  rmSync(folder, { recursive: true, force: true });
});

test.each([
  [null, 401],
  ['ben', 404],
  ['chiara', 404],
  ['dana', 404],
  ['emil', 404],
])('%s gets %i from all routes that aren’t theirs', async (id, status) => {
  const person = people.find('id', id);
  const routes = Object.entries(area.routes!).filter(([name]) => id !== 'emil' || !OF_SUPPORT.test(name));
  expect(routes.length).toBeGreaterThan(10);
  for (const [name, route] of routes) {
    const answer = (await route.answer({ person } as Call)) as Response;
    expect([name, answer.status, (await answer.json()).message]).toEqual([
      name,
      status,
      status === 401 ? 'Not signed in' : 'Not Found',
    ]);
  }
});
