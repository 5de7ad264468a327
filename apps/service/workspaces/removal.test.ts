// What goes with a workspace, and what doesn't.
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { People } from '../accounts/people.ts';
import type { World } from '../serving/area.ts';
import { removeFiles, removeWorkspace } from './removal.ts';
import { openWorkspaces } from './sample-workspaces.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-removal-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test('a workspace or an account that is deleted twice at once takes along no other one', async () => {
  const people = new People(join(folder, 'people.json'));
  const workspaces = await openWorkspaces(folder, people.all);
  const [first, ...others] = [...workspaces];
  const world = { workspaces } as World;
  // The second call starts while the first still awaits, finds its promise in `underWay` and gets
  // that same one back.
  await Promise.all([removeWorkspace(world, first!), removeWorkspace(world, first!)]);
  // The entry in `underWay` is gone before the awaited promise settles, so this call starts
  // afresh. It ends at the `includes` check, before any files are touched.
  await removeWorkspace(world, first!);
  expect(workspaces).toEqual(others);
  for (const { store } of others) expect(existsSync(store.root)).toBe(true);

  const [ada, ...colleagues] = [...people.all];
  people.remove(ada!);
  // The account is no longer in the list here. A second call must not take whoever stands in its
  // place.
  people.remove(ada!);
  expect(people.all).toEqual(colleagues);
});

test('what Vyr has made in chats outlives the files of a workspace, but not the workspace', async () => {
  // This subfolder has no kept list and no people are given, so only the sample studio opens.
  const [workspace] = await openWorkspaces(join(folder, 'reset'), []);
  const { store } = workspace!;
  const made = '.chat/ben/thread/Menu/index.html';
  for (const path of [made, 'Plan/index.html', '.trash/u-ben-1-Old/index.html']) await store.write(path, '<p>');
  // `Plan` and `.trash` both go, but names with a leading dot aren't counted, which makes 1.
  // `.chat` is filtered out before.
  expect(await removeFiles(workspace!)).toBe(1);
  const left = [made, 'Plan', '.trash'].map((path) => existsSync(join(store.root, path)));
  expect(left).toEqual([true, false, false]);
  // Here `.chat` isn't among the kept names, and the root itself goes last.
  await removeWorkspace({ workspaces: [workspace!] } as World, workspace!);
  expect(existsSync(store.root)).toBe(false);
});
