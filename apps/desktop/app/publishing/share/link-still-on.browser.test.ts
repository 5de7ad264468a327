/*
 * Runs askAboutLink with one pending change against a stubbed fetch, and checks by the recorded
 * requests and the open questions whether the link is offered for removal. The rows differ in the
 * change and in the role that the link gives; null stands for no link. Where a question is
 * expected it has to be answered before the call can finish, so the promise is awaited only at the
 * end.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { askAboutLink } from './link-still-on.ts';
import type { PendingChange } from './pending-changes.ts';

afterEach(() => vi.unstubAllGlobals());

const removed: PendingChange = { kind: 'remove', userId: 'ben' };
const lowered: PendingChange = { kind: 'role', userId: 'ben', role: 'VIEWER' };
const added: PendingChange = { kind: 'add', emailOrUserId: 'ben', tempId: '1', role: 'VIEWER' };

test.each([
  ['somebody was removed', removed, 'VIEWER', true],
  ['somebody only reads now, and the link lets people write', lowered, 'EDITOR', true],
  ['somebody only reads now, as does whoever has the link', lowered, 'VIEWER', false],
  ['somebody was added', added, 'EDITOR', false],
  ['there is no link', removed, null, false],
])('when %s, the link may go, too', async (_what, change, role, isAsked) => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit = {}) => {
    // Keeps the method and what follows share-links, such as "DELETE /l1".
    asked.push(`${method} ${address.replace(/^.*share-links/, '')}`);
    return Response.json(role && { id: 'l1', role, url: 'http://x/s/1' });
  });
  const done = askAboutLink([change], { path: 'ws/Fair', name: 'Fair' }, (key) => key);
  if (isAsked) {
    await vi.waitFor(() => expect(currentNotices().questions).toHaveLength(1));
    // Until the answer is given, the link has only been read.
    expect(asked).toEqual(['GET ?path=ws%2FFair']);
    currentNotices().questions[0]!.answer('');
  }
  await done;
  expect([currentNotices().questions, asked.includes('DELETE /l1')]).toEqual([[], isAsked]);
});
