/*
 * Gives the sanitizer input of the wrong shape, which has to end as nobody, and then input beyond
 * its limits, which has to come out cut.
 */
import { expect, test } from 'vitest';
import { sanitizeIdentity } from './bound-identity.ts';

test('whatever is sent, an identity within its limits comes out', () => {
  const nobody = { user: null, cloudWorkspaces: [], localName: 'On this computer', seenAnnouncements: [] };
  for (const sent of [
    null,
    'me',
    7,
    [],
    { user: { id: 5 }, localName: '', workspaces: 'all', seenAnnouncements: {} },
  ])
    expect(sanitizeIdentity(sent)).toEqual(nobody);

  const long = 'x'.repeat(500);
  const made = sanitizeIdentity({
    user: { id: long, displayName: `A\n${long}`, email: 3, role: 'ADMIN' },
    localName: long,
    workspaces: [
      { id: 'local', slug: 'a' },
      { id: 'w1', slug: '~local' },
      { id: 'w2' },
      { id: 'w3', slug: 'team', kind: 'PERSONAL', extra: 1 },
      ...Array.from({ length: 250 }, (_, n) => ({ id: `n${n}`, slug: `n${n}`, name: 'N' })),
    ],
    cloudWorkspaces: [{ id: 'older', slug: 'older' }],
    seenAnnouncements: ['a b', 'again', 7, ...Array.from({ length: 600 }, (_, n) => `news:${n}`), 'again'],
  });
  expect(made.user).toEqual({ id: 'x'.repeat(80), displayName: `A ${'x'.repeat(198)}`, email: null });
  expect(made.localName).toHaveLength(60);
  // Of 254 entries the first 200 are looked at. Three of them fall out, for the local id, a slug
  // with "~" and a missing slug.
  expect(made.cloudWorkspaces).toHaveLength(197);
  expect(made.cloudWorkspaces[0]).toEqual({ id: 'w3', name: '', slug: 'team', kind: 'PERSONAL' });
  // A repeated id keeps its first place, so "again" counts as older than the news and is cut; the
  // last 500 of 600 begin at news:100.
  expect([made.seenAnnouncements.length, made.seenAnnouncements[0]]).toEqual([500, 'news:100']);
});
