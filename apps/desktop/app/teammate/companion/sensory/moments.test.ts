/*
 * Feeds momentsOf() a row of thread snapshots and checks which moments each one brings out. The
 * order of the snapshots matters, because a moment comes from the difference to the one before,
 * and the first loaded one of a team is mere background. Most tests therefore begin with a look
 * whose result isn't checked.
 */
import { expect, test } from 'vitest';
import type { ThreadSnapshot } from '../../thread/extensions/extension.ts';
import { momentsOf } from './moments.ts';

type Received = ThreadSnapshot['received'][number];

/**
 * A pending ask from another person, unless `more` says otherwise.
 */
const asked = (targetId: string, more: Partial<Received> = {}): Received => ({
  targetId,
  scope: 'person',
  status: 'PENDING',
  auto: false,
  offered: false,
  ...more,
});
const sent = (deliveryId: string, waitsForSave = false) => ({ targetId: deliveryId, deliveryId, waitsForSave });

function heard() {
  const told: string[] = [];
  const moments = momentsOf((moment, about) => told.push(`${moment} ${about}`));
  return {
    ...moments,
    see(snapshot: Partial<ThreadSnapshot>): string[] {
      // Cleared before each look, so the answer holds just what this snapshot caused; the copy
      // keeps it from changing at the next look.
      told.length = 0;
      const empty = { workspaceId: 'w', loaded: true, received: [], sent: [], ready: new Set<string>() };
      moments.observeThread({ ...empty, ...snapshot });
      return [...told];
    },
  };
}

test('what was there before, or lies in another team, stays silent', () => {
  const { see } = heard();
  // A snapshot that isn't loaded is passed over whole, so the next one still counts as the first.
  expect(see({ loaded: false, received: [asked('a')] })).toEqual([]);
  expect(see({ received: [asked('a')], sent: [sent('old')] })).toEqual([]);
  // The page opens by itself what came while it was away.
  expect(see({ received: [asked('a')], sent: [sent('old')], ready: new Set(['old']) })).toEqual([]);
  // Another workspaceId drops the comparison, so 'b' is background here and just 'c' is news
  // afterwards.
  expect(see({ workspaceId: 'v', received: [asked('b')], sent: [sent('older')] })).toEqual([]);
  expect(see({ workspaceId: 'v', received: [asked('b'), asked('c')] })).toEqual(['askArrived c']);
});

test('an ask, a find of one’s own and what goes by itself are each heard once', () => {
  const { see } = heard();
  see({});
  const own = asked('own', { scope: 'self' });
  expect(see({ received: [asked('a'), own] })).toEqual(['askArrived a']);
  const found = { status: 'OFFERED', offered: true } as const;
  // Both are now offered, but 'a' has scope 'person' and was known already, so it stays silent.
  expect(see({ received: [asked('a', found), { ...own, ...found }] })).toEqual(['found own']);
  const gone = asked('a', { status: 'SENT', auto: true });
  expect(see({ received: [gone] })).toEqual(['autoSent a']);
  expect(see({ received: [gone] })).toEqual([]);
});

test('a file lands when it is here; a large one when the person wants it', () => {
  const { see } = heard();
  // Seen at the first look but waiting for a save, 'large' isn't marked as done, so it can still
  // land later. Without that flag it would stay silent for good, like 'old' above.
  see({ sent: [sent('large', true)] });
  const both = [sent('large', true), sent('new')];
  expect(see({ sent: both })).toEqual([]);
  expect(see({ sent: both, ready: new Set(['new']) })).toEqual(['landed new']);
  expect(see({ sent: both, ready: new Set(['new', 'large']) })).toEqual(['landed large']);
  // Its bytes may be here before the ask names it.
  expect(see({ sent: both, ready: new Set(['new', 'large', 'early']) })).toEqual([]);
  expect(see({ sent: [...both, sent('early')], ready: new Set(['early']) })).toEqual(['landed early']);
});

test('a send is heard once it goes, and never when it came to nothing', () => {
  const { see, liftOff, releaseLiftOff } = heard();
  see({ received: [asked('a'), asked('b')] });
  liftOff('a');
  liftOff('b');
  // 'b' goes as well, but it is no longer among the awaited sends and isn't `auto`, so nothing is
  // told of it.
  releaseLiftOff('b');
  const gone = { status: 'APPROVED' } as const;
  expect(see({ received: [asked('a', gone), asked('b', gone)] })).toEqual(['liftOff a']);
});
