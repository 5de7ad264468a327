/*
 * Builds the entries of the first run for one fixed moment, hands them to the mock box, and checks
 * the cards that it has understood.
 */
import { expect, test } from 'vitest';
import { withMockBox } from '../box/with-mock-box.ts';
import { libraryBox } from './library-box.ts';

test('the box of the first run understands most of the files, and shows nothing of private ones', async () => {
  const { entries, flagged } = libraryBox(Date.parse('2026-12-28T12:00:00Z'));
  const mine = withMockBox({} as never, { entries, flagged, home: '/Users/ada', read: (all) => all });
  const { cards } = await mine.understood!.since(0);
  const shown = cards.flatMap((card) => (card.private ? [] : card));
  expect(shown.length).toBeGreaterThan(20);
  // The whole card is compared, so a private one that also carried a `seen` would fail.
  for (const ref of flagged) expect(cards).toContainEqual({ id: ref, kind: expect.any(String), private: true });
  const seen = (ref: string) => shown.find(({ id }) => id === ref)?.seen;
  expect(seen('lease-cellar')).toMatch(/^The lease begins on/);
  expect(seen('photo-15')).toMatch(/^Thursday, call Kaiser/);
});
