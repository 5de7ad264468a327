/*
 * Runs a picture job and then a video job against a workspace in a temporary folder, and checks
 * that the addresses in the finished markup lead to files beside the page. The first drawing hangs
 * on a promise that the test holds, so the page's folder can be renamed before the picture is
 * there. The second job begins after the rename and is given the new path.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { openWorkspace } from '../workspaces/sample-workspaces.ts';
import { MediaElements } from './media-elements.ts';

test('a picture lies beside its page, which gets its name while it is drawn', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-media-'));
  const facts = { id: 'ws-quay', slug: 'quay', name: 'Quay', kind: 'STANDARD' as const };
  const workspace = await openWorkspace(folder, { ...facts, roles: { ben: 'OWNER' } });
  mkdirSync(join(folder, 'quay/Untitled'));
  writeFileSync(join(folder, 'quay/Untitled/index.html'), '<p>Sea</p>');
  const drawn = Promise.withResolvers<string>();
  const page = { load: async () => {}, run: () => drawn.promise, close: async () => {} };
  const media = new MediaElements({ open: async () => page } as never);
  const asked = { kind: 'image', description: 'A boat', pagePath: 'quay/Untitled/index.html' };
  const job = media.begin(workspace, asked as never)!;
  await workspace.store.rename('Untitled', 'Sea');
  drawn.resolve('');
  // `begin` returns an id before the work is over, so the state is polled: the assertion throws
  // until the job is done, and `waitFor` tries again.
  const state = await vi.waitFor(() => {
    const now = media.state(job) as { status: string; outerHTML: string };
    expect(now.status).toBe('done');
    return now;
  });
  const [, src = ''] = /src="([^"]+)"/.exec(state.outerHTML) ?? [];
  expect(existsSync(join(folder, 'quay/Sea', src))).toBe(true);
  // Saving the picture must not bring the old folder back.
  expect(existsSync(join(folder, 'quay/Untitled'))).toBe(false);
  const film = media.begin(workspace, {
    ...asked,
    kind: 'video',
    source: 'search',
    pagePath: 'quay/Sea/index.html',
  } as never)!;
  await vi.waitFor(() => expect(media.state(film)).toMatchObject({ status: 'done' }));
  const [, found = ''] =
    /<video src="([^"]+)"/.exec((media.state(film) as { outerHTML: string }).outerHTML) ?? [];
  expect(existsSync(join(folder, 'quay/Sea', found))).toBe(true);
  rmSync(folder, { recursive: true, force: true });
});
