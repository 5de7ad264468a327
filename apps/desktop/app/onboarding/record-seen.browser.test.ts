import { afterEach, expect, test, vi } from 'vitest';
import { session } from '../core/session/session.ts';
import { recordSeen } from './record-seen.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['grows by what is seen', ['news:old'], ['news:old', 'tip:chat']],
  ['stays unknown until it has come: everything else would count as unseen', undefined, undefined],
])('the list of the account %s', async (_what, seenAnnouncements, after) => {
  vi.stubGlobal('fetch', async () => Response.json({}));
  const user = { id: 'ada', displayName: 'Ada', email: null, ...(seenAnnouncements && { seenAnnouncements }) };
  session.set({ user, authChecked: true });
  await recordSeen('tip:chat');
  expect(session.get().user?.seenAnnouncements).toEqual(after);
});
