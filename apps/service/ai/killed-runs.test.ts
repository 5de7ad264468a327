// What happens to a run while the AI writes: the staff stop it, its account goes, its page gets another path.
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { People } from '../accounts/people.ts';
import { PageRooms } from '../rooms/page-rooms.ts';
import type { Call, World } from '../serving/area.ts';
import { followItems } from '../workspaces/belongings.ts';
import { openWorkspace } from '../workspaces/sample-workspaces.ts';
import { aiArea } from './ai-routes.ts';
import { runsOf } from './generation-runs.ts';

const BEN = { id: 'ben', displayName: 'Ben', email: null };
let folder: string;
let world: World;

// Every test gets a folder of its own with a real workspace and one page in it, so that files can
// be checked on the disk. The world holds just some of its fields, hence the cast.
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-killed-'));
  const facts = { id: 'ws-quay', slug: 'quay', name: 'Quay', kind: 'STANDARD' as const };
  const workspace = await openWorkspace(folder, { ...facts, roles: { ben: 'OWNER' } });
  mkdirSync(join(folder, 'quay/Fair'));
  writeFileSync(join(folder, 'quay/Fair/index.html'), '<h1>Fair</h1>');
  // A tenth of a second at each pace keeps the run going long enough for the first test to stop it
  // midway. The later tests put their own aiPace into these same options before they ask.
  const options = { folder, aiPace: () => new Promise((done) => setTimeout(done, 100)) };
  const people = new People(join(folder, 'people.json'));
  world = {
    people,
    workspaces: [workspace],
    rooms: new PageRooms(),
    options,
    adopted: [],
    changed: vi.fn(),
  } as unknown as World;
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

// The first case names its page in a genTarget, the second by a filePath alone. Both have to end
// in the same way.
test.each([
  ['a new page', { genTarget: { folderPath: 'quay/Fair', filePath: 'quay/Fair/new.html' } }],
  ['an edit, which has no marker', { filePath: 'quay/Fair/index.html' }],
])('%s ends at once, and nobody takes its half for whole', async (_what, context) => {
  const request = {
    callId: 'chat.file-create',
    context,
    messages: [{ role: 'user', content: 'Write about bees' }],
  };
  const call: Partial<Call> = { person: BEN, json: async () => request };
  // The answer comes while the run still writes, so the test can act on the run before it reads
  // the stream.
  const answer = (await aiArea(world).routes!['POST /ai/stream']!.answer(call as Call)) as Response;
  const runs = runsOf(world);
  // waitFor tries again while the callback throws, be it because there is no run yet or because
  // its reply is still blank. After it, some text has been written, so the kill really leaves a
  // half.
  const { id } = await vi.waitFor(() => {
    const { run, owner, reply } = runs.all()[0]!;
    expect([owner, Boolean(reply?.trim())]).toEqual(['ben', true]);
    return run;
  });
  expect(runs.kill(id)).toEqual({ killed: true, priorStatus: 'RUNNING' });
  // text() waits until the stream closes, so this also shows that the kill ends it. The missing
  // "end" is how a reader can tell a half from a whole.
  expect(await answer.text()).not.toContain('"end"');
  // A second kill changes nothing and reports the state the first one left; an id that no run has
  // gives null.
  expect(runs.kill(id)).toEqual({ killed: false, priorStatus: 'CANCELLED' });
  expect(runs.kill('another')).toBeNull();
});

test('of what somebody has asked for, the figures alone outlive their account, also while it is written', async () => {
  const request = {
    callId: 'chat.file-create',
    context: { filePath: 'quay/Fair/index.html' },
    messages: [{ role: 'user', content: 'Write about bees' }],
  };
  // The person must be the very object in the list, because the pace below looks for it with
  // includes, which compares objects by identity.
  const person = world.people.find('id', 'ben')!;
  // The account goes at the first pace after something was sent. The look into the list keeps
  // later paces from removing it again.
  Object.assign(world.options, {
    aiPace: async (sent: number) =>
      sent > 0 && world.people.all.includes(person) && world.people.remove(person),
  });
  const call: Partial<Call> = { person, json: async () => request };
  const answer = (await aiArea(world).routes!['POST /ai/stream']!.answer(call as Call)) as Response;
  await answer.text();
  expect(world.people.all).not.toContain(person);
  const [kept] = runsOf(world).all();
  expect(kept).toMatchObject({ owner: 'ben', call: { callId: 'chat.file-create', tokensIn: 4 } });
  // Neither the words of the request nor the path of its page may be left in what is kept,
  // wherever in the record they might stand.
  expect(JSON.stringify(kept)).not.toMatch(/bees|Fair/);
});

// The rename takes a path and a bare new name: "Fair" with "Market" moves the page to
// "Market/index.html", though the rename never names the page itself.
test.each([
  ['page', 'Fair/index.html', 'start.html', 'Fair/start.html'],
  ['folder', 'Fair', 'Market', 'Market/index.html'],
])('a site whose %s gets another name meanwhile is finished there, once', async (_what, rel, name, page) => {
  const { store } = world.workspaces[0]!;
  let isRenamed = false;
  const aiPace = async (sent: number) => {
    if (sent < 0.5 || isRenamed) return;
    // Set before the rename is awaited, so that no later pace tries it again with a path that is
    // gone.
    isRenamed = true;
    await store.rename(rel, name);
  };
  Object.assign(world.options, { aiPace });
  const area = aiArea(world);
  // The area that is handed to followItems must be the one that answers the request below, so it
  // is made once and kept in a variable.
  followItems(world.workspaces, [area]);
  const request = {
    callId: 'chat.file-create',
    context: {
      genTarget: { folderPath: 'quay/Fair', filePath: 'quay/Fair/index.html' },
      originalPrompt: 'A site about bees',
    },
    messages: [{ role: 'user', content: 'Format: webpage' }],
  };
  const call: Partial<Call> = { person: BEN, json: async () => request };
  const answer = (await area.routes!['POST /ai/stream']!.answer(call as Call)) as Response;
  expect(await answer.text()).toContain('"end"');
  const root = join(folder, 'quay');
  expect(readFileSync(join(root, page), 'utf8')).toMatch(/Welcome[\s\S]*<\/html>/);
  const files = readdirSync(root, { recursive: true, encoding: 'utf8' });
  // The other pages of the site are expected beside the renamed one: "Fair/start.html" gives
  // "Fair/programme.html", and a renamed folder gives "Market/programme.html".
  const beside = ['getting-here.html', 'programme.html'].map((other) => join(page, '..', other));
  expect(runsOf(world).list('ben')).toMatchObject([{ openPath: `quay/${page}` }]);
  // The whole list is compared, so a second copy under the old name would fail the test. Paths
  // that begin with a dot are left out, and both sides are sorted because the order of reading
  // doesn't matter.
  expect(files.filter((path) => /^[^.].*\.html$/.test(path)).sort()).toEqual([page, ...beside].sort());
});

test('a page that is thrown away meanwhile isn’t said to be ready', async () => {
  const { store } = world.workspaces[0]!;
  Object.assign(world.options, {
    // Once the folder is in the trash, stat gives null and the later paces leave it alone.
    aiPace: async (sent: number) => sent > 0.5 && (await store.stat('Fair')) && store.trash('Fair'),
  });
  const request = {
    callId: 'chat.file-create',
    context: { genTarget: { folderPath: 'quay/Fair', filePath: 'quay/Fair/index.html' } },
    messages: [{ role: 'user', content: 'Write about bees' }],
  };
  const call: Partial<Call> = { person: BEN, json: async () => request };
  const answer = (await aiArea(world).routes!['POST /ai/stream']!.answer(call as Call)) as Response;
  await answer.text();
  const [run] = runsOf(world).list('ben');
  // The null at the end shows that the run did not make the folder anew when it came to its end.
  expect([run!.state, run!.openPath, await store.stat('Fair')]).toEqual(['cancelled', undefined, null]);
});

test('a page is not written for somebody whose right to it was taken back meanwhile', async () => {
  const [workspace] = world.workspaces;
  Object.assign(world.options, {
    // The role changes on the workspace object that the world itself holds, after the run was let
    // in as an owner's. The right must therefore be looked at again before the page is written.
    aiPace: async (sent: number) => {
      if (sent > 0.5) workspace!.roles.ben = 'VIEWER';
    },
  });
  const request = {
    callId: 'chat.file-create',
    context: { genTarget: { folderPath: 'quay/Fair', filePath: 'quay/Fair/index.html' } },
    messages: [{ role: 'user', content: 'Write about bees' }],
  };
  const call: Partial<Call> = { person: BEN, json: async () => request };
  const answer = (await aiArea(world).routes!['POST /ai/stream']!.answer(call as Call)) as Response;
  expect(await answer.text()).not.toContain('"end"');
  // The text from beforeEach is still there, so not even a part of the new page has replaced it.
  expect(readFileSync(join(folder, 'quay/Fair/index.html'), 'utf8')).toBe('<h1>Fair</h1>');
  expect(runsOf(world).list('ben')[0]!.state).toBe('cancelled');
});
