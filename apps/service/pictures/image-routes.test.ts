/*
 * Has the route draw a picture while its folder gets another name, and checks that the file lands
 * under the new one. A real store on a temporary folder keeps the files; the hidden page is a fake
 * whose run() does the renaming before it returns, so the change falls exactly between the route's
 * start and its writing. One round sends an original prompt, which makes the route list its run,
 * the other doesn't.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { runsOf } from '../ai/generation-runs.ts';
import type { World } from '../serving/area.ts';
import { picturesArea } from './image-routes.ts';

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-drawn-'));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

test.each([
  ['that somebody has asked for', { originalPrompt: 'x' }],
  ['for a page', {}],
])('a picture %s comes into its folder also when that gets another name while it is drawn', async (_, by) => {
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  await store.write('Fair/index.html', '<p>Fair</p>');
  const drawing = {
    load: async () => {},
    close: async () => {},
    async run() {
      await store.rename('Fair', 'Market');
      runsOf(world).moved(store.keyOf('Fair'), store.keyOf('Market'));
      return 'AAAA';
    },
  };
  const slug = store.keyOf('').split('/')[0];
  const world = {
    options: { built: root },
    hiddenPages: { open: async () => drawing },
    workspaces: [{ slug, roles: { ada: 'OWNER' }, store }],
  } as unknown as World;
  const route = picturesArea(world).routes!['POST /images/draw'] as {
    answer(call: object): Promise<{ url: string }>;
  };
  const asked = { folderPath: store.keyOf('Fair'), brief: 'A harbour', name: 'harbour', ...by };
  const answer = await route.answer({ person: { id: 'ada' }, json: async () => asked });
  expect(answer).toEqual({ url: 'media/harbour.png' });
  // The fake's "AAAA" is base64 for three bytes, so a length of 3 shows that its answer was
  // decoded before it was written.
  expect((await store.readBytes('Market/media/harbour.png')).length).toBe(3);
  await expect(store.readBytes('Fair/media/harbour.png')).rejects.toThrow();
});
