/*
 * Checks when `keepWorkspaces` writes its list and what it puts there. Two workspaces are opened
 * in a temporary folder and changed step by step, and after each step a further call without a
 * change must leave the file alone. The steps build on each other.
 */
import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { keepWorkspaces, openWorkspace, type Workspace } from './sample-workspaces.ts';

test('the list of workspaces is written after each change of one, and after no other call', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-workspaces-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const make = (slug: string) =>
    openWorkspace(folder, { id: `ws-${slug}`, slug, name: slug, kind: 'STANDARD', roles: { ada: 'OWNER' } });
  const all: Workspace[] = [await make('quay'), await make('pier')];
  const list = join(folder, '.made.json');
  const isWritten = (change: () => unknown): boolean => {
    // A write is seen by a new inode, which needs `writeKept` to replace the file. Before the
    // first write this is undefined.
    const before = statSync(list, { throwIfNoEntry: false })?.ino;
    change();
    keepWorkspaces(folder, all);
    const kept = JSON.parse(readFileSync(list, 'utf8'));
    expect(kept).toEqual(all.map(({ store, isNew, ...facts }) => JSON.parse(JSON.stringify(facts))));
    return statSync(list).ino !== before;
  };
  const [quay, pier] = all as [Workspace, Workspace];
  // The first step changes nothing but is written, as no facts are remembered yet. The last two
  // alter only the length, 2 to 1 and back, which `countKept` notices.
  const changes = [
    () => {},
    () => (quay.roles.ben = 'EDITOR'),
    () => (quay.roles.ben = 'VIEWER'),
    () => delete quay.roles.ben,
    () => (pier.avatarUrl = 'data:image/png;base64,AAAA'),
    () => (pier.formerSlugs = ['mole']),
    () => all.shift(),
    () => all.push(quay),
  ];
  for (const change of changes) expect([isWritten(change), isWritten(() => {})]).toEqual([true, false]);
});
