/*
 * Exercises FrameCapabilities through its public methods: which addresses find a capability, how
 * many a document keeps, and what becomes of hosts when files move. Capabilities are minted first
 * and then looked up by address or host. The second test mainly follows the calls to a watcher,
 * and the third hands following() to a LocalStore in a temporary folder, so that file operations
 * reach it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { LocalStore } from '../workspace/local-store.ts';
import { FrameCapabilities, type FrameCapability, KEEP_PER_DOC } from './frame-capabilities.ts';

test('a host names its capability in any letter case, and only in the exact form', () => {
  const capabilities = new FrameCapabilities();
  const held = capabilities.mint('Notes/plan.html', 7);
  expect(held).toMatchObject({ docRel: 'Notes/plan.html', folderRel: 'Notes', mintedAt: 7 });
  const { id } = held;
  // An id has exactly 32 hexadecimal digits: one fewer, one more or a g among them finds nothing.
  // The same goes for a well-formed id that wasn't minted, another family's suffix, a host that
  // goes on after the suffix, and the ftp scheme.
  const addresses: [address: string, found: FrameCapability | null][] = [
    [`http://d-${id}.lxlocal.localhost:47831/a`, held],
    [`https://D-${id.toUpperCase()}.lxlocal.localhost/`, held],
    [`lxlocal://D-${id.toUpperCase()}/a`, held],
    [`http://d-${id.slice(1)}.lxlocal.localhost/`, null],
    [`http://d-${id}0.lxlocal.localhost/`, null],
    [`http://d-${id.slice(1)}g.lxlocal.localhost/`, null],
    [`http://d-${'0'.repeat(32)}.lxlocal.localhost/`, null],
    [`http://d-${id}.lxcloud.localhost/`, null],
    [`http://d-${id}.lxlocal.localhost.example/`, null],
    [`ftp://d-${id}.lxlocal.localhost/`, null],
  ];
  for (const [address, found] of addresses) expect(capabilities.forUrl(new URL(address)), address).toBe(found);
});

test('a document keeps its newest capabilities, and watchers hear every step once', () => {
  const capabilities = new FrameCapabilities();
  const heard: string[] = [];
  capabilities.watch({ minted: ({ id }) => heard.push(`+${id}`), dropped: (id) => heard.push(`-${id}`) });
  const other = capabilities.mint('other.html');
  const ids = Array.from({ length: KEEP_PER_DOC + 1 }, () => capabilities.mint('a.html').id);
  // Nine mints against a limit of 8 push out the oldest. The limit counts per document, so
  // other.html loses nothing.
  expect(heard.filter((step) => step.startsWith('-'))).toEqual([`-${ids[0]}`]);
  // This one is gone already, so neither this call nor clear may report it again.
  capabilities.drop(ids[0]!);
  capabilities.clear();
  // Nine capabilities of a.html and one of other.html, each minted once and dropped once, make 20
  // steps.
  expect(heard).toHaveLength(2 * (KEEP_PER_DOC + 2));
  expect(capabilities.forHost(`d-${other.id}.lxlocal.localhost`)).toBeNull();
});

test('a page takes its hosts along, and they have nothing to do with the next one of its name', async () => {
  const capabilities = new FrameCapabilities();
  const { id } = capabilities.mint('Notes/plan.html');
  const placeNow = () => capabilities.forHost(`d-${id}.lxlocal.localhost`)?.docRel;
  const folder = mkdtempSync(join(tmpdir(), 'lx-hosts-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const store = new LocalStore(folder, { moveToTrash: async (path) => rmSync(path) });
  store.belongings.add(capabilities.following());
  await store.createFile('Notes', 'plan.html', { content: 'theirs' });
  capabilities.repoint(capabilities.forHost(`d-${id}.lxlocal.localhost`)!, 'Notes/plan.html');
  await store.rename('Notes', 'Ideas');
  expect(placeNow()).toBe('Ideas/plan.html');
  await store.trash('Ideas/plan.html');
  await store.createFile('Ideas', 'plan.html', { content: 'own' });
  // A file exists at Ideas/plan.html again, so the old host must by now name another path, where
  // nothing is.
  expect(await store.exists(placeNow()!)).toBe(false);
});
