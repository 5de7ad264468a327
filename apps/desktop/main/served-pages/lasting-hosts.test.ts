/*
 * Checks which host id a page gets from LastingHosts across runs, holders, windows, unreadable
 * files and moves. Each test has a fresh temporary folder, and started() makes a new instance over
 * the same hosts.json, so one instance reads what another has written. The holder is asked for at
 * each idFor call, so a test changes the person or build by assigning the shared variable.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import { LastingHosts } from './lasting-hosts.ts';

let folder: string;
let holder: string | null;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-lasting-'));
  holder = 'ada build1';
});
// idFor doesn't wait for its file to be written, so a write can still be under way here; the
// retries allow for that.
afterEach(() => rm(folder, { recursive: true, maxRetries: 5 }));

/** As another run of the program finds them. */
const started = () => new LastingHosts({ holder: async () => holder, file: join(folder, 'hosts.json') });

test('a page has its host in the next run too; another page, person or build has another one', async () => {
  const ids = started();
  const plan = (await ids.idFor('plan.html'))!;
  expect(plan).toMatch(/^[0-9a-f]{32}$/);
  await vi.waitFor(async () => expect(await readFile(join(folder, 'hosts.json'), 'utf8')).toContain(plan));
  expect(await started().idFor('plan.html')).toBe(plan);

  const seen = [plan, await ids.idFor('Plan.html')];
  // The last holder is the first one again and still gets a new id, because each change of holder
  // empties the map. That makes five ids, all different.
  for (holder of ['ben build1', 'ada build2', 'ada build1']) seen.push(await ids.idFor('plan.html'));
  expect(new Set(seen).size).toBe(seen.length);
  holder = null;
  expect(await ids.idFor('plan.html')).toBeNull();
});

test('a page in a second window has another one, which is its own from then on', async () => {
  const ids = started();
  const taken = new Set<string>();
  const open = async () => {
    const id = (await ids.idFor('plan.html', (one) => taken.has(one)))!;
    taken.add(id);
    return id;
  };
  const both = [await open(), await open()];
  expect(new Set(both).size).toBe(2);
  taken.clear();
  expect(both).toContain(await open());
  expect(both).toContain(await open());
  // The first one is never left, and the second is found at once.
  taken.delete(both[1]!);
  // The ids stand in the order both[0], both[1] here. The first is taken, so this finds the second
  // and moves it to the front, where the next call picks it up.
  await open();
  expect(await ids.idFor('plan.html')).toBe(both[1]);
});

test('what was kept and can’t be read was nobody’s', async () => {
  // The first two throw while they are parsed or taken apart. The others parse, but their entries
  // are dropped: one isn't a list, and one holds something other than 32 hexadecimal digits.
  const odd = [
    '{',
    'null',
    '{"holder":"ada build1","ids":{"plan.html":"12"}}',
    '{"holder":"ada build1","ids":{"plan.html":["d-1.lxlocal.localhost/"]}}',
  ];
  for (const kept of odd) {
    await writeFile(join(folder, 'hosts.json'), kept);
    expect(await started().idFor('plan.html'), kept).toMatch(/^[0-9a-f]{32}$/);
  }
});

test('a page takes its host along, and a new one in its place finds nothing there', async () => {
  const store = new LocalStore(join(folder, 'home'), { moveToTrash: (path) => rm(path) });
  await store.ensureRoot();
  const ids = started();
  store.belongings.add(ids.belonging);
  const first = await ids.idFor('Notes/plan.html');
  await store.belongings.moved('Notes', 'Old notes', false);
  expect(await ids.idFor('Old notes/plan.html')).toBe(first);
  expect(await ids.idFor('Notes/plan.html')).not.toBe(first);
  await store.belongings.dropped('Old notes/plan.html');
  expect(await ids.idFor('Old notes/plan.html')).not.toBe(first);

  // The system's trash has the first of them.
  const own = new LastingHosts({ holder: async () => holder, settle: (page) => store.settle(page) });
  store.belongings.add(own.belonging);
  const open = async (text: string) => {
    await writeFile(join(folder, 'home/day.html'), text);
    return own.idFor('day.html');
  };
  const monday = await open('Monday');
  await store.trash('day.html');
  // The path is Monday's, but the page is another one. idFor waits for settle before it looks the
  // path up, so a move reported by then counts.
  expect(await open('Tuesday')).not.toBe(monday);
});
