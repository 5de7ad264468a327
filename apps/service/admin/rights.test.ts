// Each of the staff's routes, asked as each sample person: to whoever hasn't its role, it isn't there. A new route is asked, too;
// whoever makes one for others than admins writes its beginning here.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { People, type Person } from '../accounts/people.ts';
import type { Call, Route, Routes, World } from '../serving/area.ts';
import { adminArea } from './admin-area.ts';

/** What support has. All else is for admins. */
const FOR_SUPPORT = ['/sys-admin/tickets', '/sys-admin/pages/:page/repair', '/sys-admin/support'];

let folder: string;
let people: People;
let routes: Routes;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-staff-'));
  people = new People(join(folder, 'people.json'));
  people.addGuest();
  const world: Partial<World> = { people, workspaces: [], options: { folder } as World['options'] };
  const area = await adminArea(world as World);
  await area.end?.();
  routes = area.routes!;
});
afterAll(() => rmSync(folder, { recursive: true }));

/** Only whoever is let in comes so far that the route reads what was asked. */
async function isRefused({ answer }: Route, person: Person | null): Promise<number | null> {
  const call = { person, request: new Request('http://service.test/') } as Call;
  const said = await new Promise((resolve) => resolve(answer(call))).catch(() => null);
  if (!(said instanceof Response) || ![401, 404].includes(said.status)) return null;
  const { message } = (await said.json()) as { message: string };
  return ['Not signed in', 'Not Found'].includes(message) ? said.status : null;
}

test('nobody but the staff of its role finds a route', async () => {
  expect(Object.keys(routes).length).toBeGreaterThan(5);
  for (const [name, route] of Object.entries(routes)) {
    const path = name.slice(name.indexOf(' ') + 1);
    const isForSupport = FOR_SUPPORT.some((start) => path.startsWith(start));
    for (const person of [...people.all, null]) {
      const isLetIn = person?.id === 'ada' || (person?.id === 'emil' && isForSupport);
      const expected = isLetIn ? null : person ? 404 : 401;
      expect([name, person?.displayName, await isRefused(route, person)]).toEqual([
        name,
        person?.displayName,
        expected,
      ]);
    }
  }
});
