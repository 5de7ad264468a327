/*
 * Pins down the scores in three steps: how near two asks are, whom that makes likely, and how the
 * history is read within its time. A fixed present keeps the ages of the answers exact. The shapes
 * of past asks are cached by text for the whole module, so the last test uses texts that no other
 * one has read.
 */
import { expect, test, vi } from 'vitest';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { askSimilarity, shapeOf } from './ask-shape.ts';
import { type HolderOptions, likelyHolders } from './likely-holders.ts';
import { warmHistory } from './past-shapes.ts';

const NOW = Date.parse('2026-12-28T12:00:00Z');
const daysAgo = (days: number): string => new Date(NOW - days * 86_400_000).toISOString();

// One shared word of two gives 0.5, and a strong one adds 0.2: 0.7 for AB12. Years that lie one
// apart add 0.05 to a full match, years further apart take 0.1.
test.each<[a: string, b: string, score: number]>([
  ['the invoice for March', 'invoice, February please', 1],
  // Three letters are too few for the only word.
  ['the map', 'map please', 0],
  ['the map of Lofoten', 'Lofoten map', 1],
  ['contract Miller', 'invoice Miller', 0],
  ['policy AB12', 'the AB12 letter', 0.7],
  // Other kinds of file take most of it.
  ['photos from Lofoten', 'the Lofoten spreadsheet', 0.7],
  ['the invoice of 2026', 'the invoice of 2025', 1.05],
  ['the invoice of 2026', 'the invoice of 2019', 0.9],
  ['please', 'the invoice', 0],
])('“%s” is as near to “%s” as %d', (a, b, score) => {
  expect(askSimilarity(shapeOf(a, new Date(NOW)), shapeOf(b, new Date(NOW)))).toBeCloseTo(score);
});

const PEOPLE = ['ada', 'ben', 'chiara'].map((userId) => ({
  userId,
  displayName: userId,
  avatarUrl: null,
  isMe: userId === 'ada',
}));

/** "ben sent 3": an answer of so many days ago. */
function asked(text: string, answers: string, more: Partial<TeammateAsk> = {}): TeammateAsk {
  const targets = answers.split(', ').map((answer) => {
    const [ownerId, status, days] = answer.split(' ');
    // Without a number of days there is no decision date, and the ask's own age of 400 days
    // counts.
    return { ownerId, status, decidedAt: days ? daysAgo(Number(days)) : null };
  });
  return { id: text, text, workspaceId: 'w', createdAt: daysAgo(400), targets, ...more } as TeammateAsk;
}

const INVOICE = 'the invoice for March';

// After 3 days the score is 0.5 + 0.5 · exp(-3/90), about 0.98. After 4000 and 5000 days both are
// exactly 0.5, so the later date decides. The harbour keys share two words, but 400 days halve
// their score to below the floor of 0.28.
test.each<[typed: string, sent: TeammateAsk[], likely: string | null, more?: HolderOptions]>([
  ['invoice april', [asked(INVOICE, 'ben sent 3')], 'ben 0.98'],
  ['in', [asked(INVOICE, 'ben sent 3')], null],
  ['invoice april', [asked(INVOICE, 'ben declined 3, ada sent 3, gone sent 3')], null],
  ['invoice april', [asked(INVOICE, 'ben sent 3')], null, { workspaceId: 'other' }],
  ['invoice april', [asked(INVOICE, 'ben sent 3')], null, { meId: 'ben' }],
  // Of two, the later one; a very old answer says half.
  ['invoice april', [asked(INVOICE, 'ben sent 3, chiara sent 2')], 'chiara 0.99'],
  ['invoice april', [asked(INVOICE, 'ben sent 5000, chiara sent 4000')], 'chiara 0.5'],
  ['invoice april', [asked(INVOICE, 'ben sent')], 'ben 0.51'],
  ['lease of the old harbour office', [asked('harbour office keys', 'ben sent 400')], null],
])('whoever types “%s” is proposed the right one', (typed, sent, likely, more) => {
  const holder = likelyHolders(typed, sent, PEOPLE, { now: NOW, ...more });
  expect(holder && `${holder.userId} ${Number(holder.score.toFixed(2))}`).toBe(likely);
});

test('what was asked before is read bit by bit, the newest first', () => {
  const sent = [5, 1, 3].map((days) =>
    asked(`something new ${days}`, 'ben sent 1', { createdAt: daysAgo(days) }),
  );
  // The clock is asked once at the start and once before each unread ask. The third answer, 13, is
  // over the 12 allowed, so only the newest ask is read.
  const clock = vi.fn(() => 0);
  // The second one comes too late.
  clock.mockReturnValueOnce(0).mockReturnValueOnce(0).mockReturnValueOnce(13);
  expect(warmHistory(sent, undefined, clock)).toBe(false);
  // With a budget of -1 no unread ask can be read, so true proves that this one is cached, and
  // false below that the oldest isn't.
  expect(warmHistory([sent[1]!], -1, clock)).toBe(true);
  expect(warmHistory([sent[0]!], -1, clock)).toBe(false);
  expect(warmHistory(sent, 12, clock)).toBe(true);
});
