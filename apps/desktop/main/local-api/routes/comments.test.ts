/*
 * Races a new comment against the deletion of the page's folder, on a real folder on disk. Each of
 * 30 rounds starts a deletion, posts a comment some turns of the event loop later, then moves the
 * folder back and looks whether the comment is there. The rounds that were answered 201 must be
 * exactly those whose comment came back.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { LocalComments } from '../../comments/local-comments.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { readCall } from '../api-call.ts';
import { localIdOf } from '../local-id.ts';
import { commentRoute } from './comments.ts';

test('what is said of a page just as its folder is deleted is refused, or comes back with it', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-comments-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const store = new LocalStore(root, { placeInTrash: (rel) => `.trash/u-ada-1-${rel}` });
  const comments = new LocalComments({ store, viewer: () => ({ id: 'ada', name: 'Ada' }) });
  store.belongings.add(comments.belonging);
  const answer = commentRoute({ store, comments, user: () => null });
  const said: number[] = [];
  const kept: number[] = [];
  // At any moment of the deletion.
  for (let wait = 0; wait < 30; wait++) {
    // A folder for each round, so that a comment of an earlier round can't be counted again.
    const [folder, page] = [`Plan${wait}`, `Plan${wait}/a.html`];
    mkdirSync(join(root, folder));
    writeFileSync(join(root, page), '<p>Plan');
    const deleting = store.trash(folder);
    // Round 0 posts at once, round 29 after 29 turns, which spreads the comment over the steps of
    // the deletion.
    for (let turn = 0; turn < wait; turn++) await setImmediate();
    const url = new URL(`http://localhost/api/v1/pages/${localIdOf(page)}/comments`);
    const body = Buffer.from(JSON.stringify({ body: 'Mind the tide' }));
    if ((await answer(readCall({ method: 'POST', url, body })))?.status === 201) said.push(wait);
    await store.relocate((await deleting)!, folder);
    if (Object.keys((await comments.read(page)).comments).length) kept.push(wait);
  }
  // Without this, a route that refuses everything would pass, as two empty lists are equal.
  expect(said.length).toBeGreaterThan(0);
  expect(kept).toEqual(said);
});
