// Who may do what with the posts of a workspace, and what becomes of a post.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { WorkspacePost } from '#shared/service/posts.ts';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';

/**
 * The tests share this one folder and the service over it, so posts of one test are still there in
 * the next. That is why they look for their own by id or by body and don't count.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-posts-'));
/**
 * Kept apart because the second test starts the service again with the same folder. Port 0 lets
 * the system choose a free port, so the origin is read anew at every call.
 */
const options = { port: 0, folder, built: folder, desktopPort: 0, sendMail() {} };
/**
 * The order matters, as the lists of codes below follow it: a stranger, a viewer, an editor, an
 * admin and the owner.
 */
const people = ['emil', 'chiara', 'ben', 'dana', 'ada'] as const;
let service: Service;

beforeAll(async () => {
  service = await startService(options);
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * The route is a method and a path with one space between them, so a path with a space in it would
 * be cut short. An answer without JSON, such as a 204, gives null.
 */
async function ask<Answer = WorkspacePost>(person: string, route: string, sent?: object) {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: { cookie, origin: service.origin, 'Content-Type': 'application/json' },
    body: JSON.stringify(sent),
  });
  return { code: answer.status, said: (await answer.json().catch(() => null)) as Answer };
}
const all = async () => (await ask<WorkspacePost[]>('chiara', 'GET /posts?workspaceId=ws-harbour')).said;
/**
 * The spaces around the words are there to be trimmed: the first test expects 'Ahoy' back.
 */
const post = (person: string, more = {}) =>
  ask(person, 'POST /posts', { workspaceId: 'ws-harbour', body: ' Ahoy ', ...more });

test('strangers see nothing, viewers read, editors write, admins pin and delete any', async () => {
  const codes = (route: string, sent?: object) =>
    Promise.all(people.map(async (person) => (await ask(person, route, sent)).code));
  expect(await codes('GET /posts?workspaceId=ws-harbour')).toEqual([404, 200, 200, 200, 200]);
  const write = { workspaceId: 'ws-harbour', body: 'Hello' };
  expect(await codes('POST /posts', write)).toEqual([404, 403, 201, 201, 201]);
  const { id } = (await post('ada')).said;
  expect(await codes(`PATCH /posts/${id}`, { pinned: true })).toEqual([404, 403, 403, 200, 200]);
  expect((await all())[0]).toMatchObject({ id, pinned: true, body: 'Ahoy', authorRole: 'OWNER' });
  expect((await ask('ben', `DELETE /posts/${id}`)).code).toBe(403);
  expect((await ask('dana', `DELETE /posts/${id}`)).code).toBe(204);
  expect((await ask('ben', `DELETE /posts/${(await post('ben')).said.id}`)).code).toBe(204);
});

test('a post keeps its picture under a new address of the workspace, and outlives a restart', async () => {
  // Keys begin with the address of the workspace, 'harbour', and not with its id, 'ws-harbour'.
  const key = 'harbour/.posts-media/1-0-quay.png';
  expect((await ask('chiara', 'POST /media/upload', { key, content: 'AAAA' })).code).toBe(403);
  for (const name of [key, key.replace('png', 'mp4')]) {
    expect((await ask('ben', 'POST /media/upload', { key: name, content: 'AAAA' })).said).toMatchObject({
      key: name,
    });
  }
  const mentions = [
    { id: 'everyone', label: 'everyone' },
    { id: 'emil', label: 'Emil Haas' },
  ];
  const mediaRefs = [{ key, mimeType: 'image/png', mediaType: 'image' }];
  // Words may be empty when there is a picture; further down, a blank body without one gets 400.
  // Emil is a stranger here, so only the mention of everyone is kept.
  const { said } = await post('ben', { body: '', mediaRefs, mentions });
  expect(said).toMatchObject({ media: mediaRefs, mentions: [mentions[0]] });
  expect((await post('ben', { mediaRefs: [{ ...mediaRefs[0], key: 'ada/x.png' }] })).code).toBe(400);
  expect((await post('ben', { body: ' ' })).code).toBe(400);
  expect((await ask('ada', 'PATCH /workspaces/ws-harbour', { slug: 'quay' })).code).toBe(200);
  // The address changes before the restart, so the new key has to come from what was kept on disk.
  await service.close();
  service = await startService(options);
  const kept = (await all()).find(({ id }) => id === said.id);
  expect(kept?.media[0]?.key).toBe('quay/.posts-media/1-0-quay.png');
  expect((await ask('chiara', `GET /media/raw/${kept!.media[0]!.key}`)).code).toBe(200);
});

test('a post that its author sends once more, having heard no answer, stands there once', async () => {
  const once = { id: `sent-${'a1'.repeat(12)}`, body: 'Once' };
  const { said } = await post('ben', once);
  expect((await post('ben', once)).said).toEqual(said);
  // The same id from somebody else makes a post of its own and does not answer with Ben's.
  expect((await post('ada', once)).said.id).not.toBe(said.id);
  expect((await all()).filter(({ body }) => body === 'Once').map(({ author }) => author.id)).toEqual([
    'ada',
    'ben',
  ]);
});
