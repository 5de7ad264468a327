/*
 * Checks filtering, sorting, belief references and next steps of the model against plain expected
 * values. Four beliefs are built once, in a fixed order, and shared by the filter, sort and
 * reference tests, so changing a signal, a category or their order shifts several expectations at
 * once. The tests for next steps and the top rung use no beliefs.
 */
import { expect, test } from 'vitest';
import { type Belief, type Category, NEXT_KINDS, type Signal } from '#shared/service/growth/kelvora.ts';
import { canBeKelvora, sortItems } from './board-items.ts';
import { applyFilters, FILTERS } from './filters.ts';
import { stepOf } from './next-steps.ts';
import { referencedIn } from './references.ts';

let count = 0;
/**
 * The counter gives ids such as aaaaaaa1-0000, whose first eight characters are hex digits, as a
 * citation needs. It also dates the first eight beliefs in the order they are made.
 */
function belief(category: Category, signal?: Signal, more: Partial<Belief> = {}): Belief {
  const id = `${(++count).toString(16).padStart(8, 'a')}-0000`;
  const counts = { supportingCount: 0, weakeningCount: 0, neutralCount: 0, mixedCount: 0 };
  const words = { statement: category, createdAt: `2026-01-0${count % 9}`, companyId: 'c' };
  return { id, category, signal, importance: 'MINOR', ...words, ...counts, ...more };
}

const price = belief('PRICING', 'STRONG', { importance: 'CRITICAL' });
const stay = belief('RETENTION');
const stayMore = belief('RETENTION', 'KELVORA');
const buyer = belief('CUSTOMER', 'STRONG');
const ALL = [price, stay, stayMore, buyer];

// A missing signal counts as UNKNOWN, so `stay` passes there. With STRONG, UNKNOWN and CRITICAL,
// the signals let price, stay and buyer through, and the importance then leaves only price.
// SUPPORTS is no filter of beliefs and narrows nothing.
test.each<[string[], Belief[]]>([
  [[], ALL],
  [['STRONG'], [price, buyer]],
  [
    ['UNKNOWN', 'KELVORA'],
    [stay, stayMore],
  ],
  [['STRONG', 'UNKNOWN', 'CRITICAL'], [price]],
  [['KELVORA', 'RETENTION'], [stayMore]],
  [['SUPPORTS'], ALL],
])('the filters %j leave these', (chosen, left) => {
  expect(applyFilters(ALL, 'beliefs', chosen)).toEqual(left);
});

// `applyFilters` picks filters by id alone: an id found on two axes would switch both on.
test('no two filters of the same records have one name', () => {
  for (const filters of Object.values(FILTERS)) {
    expect(new Set(filters.map(({ id }) => id)).size).toBe(filters.length);
  }
});

test('lists are sorted by weight, by title, and else by age', () => {
  expect(sortItems(ALL, 'weight')).toEqual([stayMore, price, buyer, stay]);
  expect(sortItems(ALL, 'alpha')).toEqual([buyer, price, stay, stayMore]);
  // A missing date is compared as an empty string, which puts the belief last among the newest.
  const ageless = { ...price, createdAt: undefined as unknown as string };
  expect(sortItems([ageless, stay, stayMore], 'newest')).toEqual([stayMore, stay, ageless]);
});

const cite = ({ id }: Belief) => `(belief ${id.slice(0, 8)})`;

// A citation outweighs the word "churn". "come back" stands at 7 and "pay" at 22, so `stay` is the
// subject; three lenses leave none.
test.each<[string, Belief[], Belief | null]>([
  [`It holds ${cite(price)}, though churn is high.`, [price], price],
  [`It holds ${cite(price)}, and so does this ${cite(buyer)}.`, [price, buyer], null],
  ['People come back, and pay.', [stay, price], stay],
  ['Customers pay, and come back.', [price, stay, buyer], null],
  ['The order 12345678 is late.', [], null],
  ['Competitors are cheap.', [], null],
])('%s', (sentence, named, subject) => {
  const { refs, subject: about } = referencedIn(sentence, ALL);
  expect([...refs].sort()).toEqual(named.map(({ id }) => id).sort());
  expect(about).toBe(subject?.id ?? null);
});

test('each next step has its place in the first run', () => {
  const steps = NEXT_KINDS.map((kind) => stepOf(kind)).join(' ');
  expect(steps).toBe(
    'reading understanding beliefs choose experiment experiment yours record interpret moved decide done',
  );
  // Every plain object inherits `constructor`, so only a check for own keys turns it down.
  const none = [stepOf(null), stepOf('constructor'), stepOf('record_decision', { noCompany: true })];
  expect(none).toEqual(['ask', 'ask', 'ask']);
});

test('only what was paid, signed or kept up reaches the top rung', () => {
  expect(['PAID_PILOT', 'INTERVIEW', ''].map(canBeKelvora)).toEqual([true, false, false]);
});
