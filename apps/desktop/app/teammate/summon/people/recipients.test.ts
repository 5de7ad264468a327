/*
 * Covers the grid of recipients: how its rows are built from a directory, filtered, told apart and
 * ordered, and where the arrow keys lead in it. The rows are made once and shared, as none of the
 * functions changes the list it gets.
 */
import { expect, test } from 'vitest';
import { buildDirectory } from './directory.ts';
import { gridStep } from './recipient-grid.ts';
import { filterRecipients, recentFirst, recipientsFrom, sameNames } from './recipients.ts';

const person = (displayName: string, userId = displayName) => ({
  userId,
  displayName,
  avatarUrl: null,
  online: false,
  isMe: displayName === 'Ada',
});
/**
 * Ada, the user, is in each team, so a team made without further people has no others and must not
 * be listed.
 */
const team = (name: string, ...people: ReturnType<typeof person>[]) => ({
  id: name,
  name,
  kind: 'STANDARD' as const,
  people: [person('Ada'), ...people],
});
/**
 * The two Bens differ in id, capitals and a trailing space, yet must count as namesakes.
 */
const directory = buildDirectory([
  team('Design', person('Zoë Ång'), person('Ben Okafor', 'ben1')),
  team('Sales', person('ben okafor ', 'ben2')),
  team('Alone'),
]);
const list = recipientsFrom(directory, (count) => `${count} people`);
const names = (rows: typeof list) => rows.map(({ name, sub }) => `${name.trim()} (${sub})`);

test('teams and people are found by the beginning of any word, and by letters without their accents', () => {
  expect(names(list)).toEqual([
    'Design (2 people)',
    'Sales (1 people)',
    'Zoë Ång (Design)',
    'Ben Okafor (Design)',
    'ben okafor (Sales)',
  ]);
  expect(names(filterRecipients(list, 'ang'))).toEqual(['Zoë Ång (Design)']);
  // The team matches by its name, Ben by the team shown beneath his.
  expect(names(filterRecipients(list, ' sal '))).toEqual(['Sales (1 people)', 'ben okafor (Sales)']);
  expect(names(filterRecipients(list, 'kaf'))).toHaveLength(2);
  expect([...sameNames(list)]).toEqual(['p:ben1', 'p:ben2']);
  // Unknown and repeated keys are dropped.
  expect(recentFirst(list, ['p:ben2', 'gone', 'p:ben2', 't:Sales']).map(({ key }) => key)).toEqual([
    'p:ben2',
    't:Sales',
    't:Design',
    'p:Zoë Ång',
    'p:ben1',
  ]);
});

// From 4, down would lead to 7, past the end, so it stops at 6. A start of 99 is first brought
// back to 6, and 0 columns count as one.
test.each([
  // from, key, columns, count, to
  [4, 'ArrowDown', 3, 7, 6],
  [6, 'ArrowDown', 3, 7, 6],
  [1, 'ArrowUp', 3, 7, 1],
  [5, 'ArrowUp', 3, 7, 2],
  [99, 'ArrowLeft', 3, 7, 5],
  [2, 'End', 0, 7, 6],
  [2, 'ArrowDown', 0, 7, 3],
  [2, 'Enter', 3, 7, 2],
  [2, 'ArrowDown', 3, 0, 0],
])('from %i, %s in %i columns of %i leads to %i', (from, key, columns, count, to) => {
  expect(gridStep(from, key, columns, count)).toBe(to);
});

test('read from the right, left leads on', () => {
  expect(gridStep(2, 'ArrowLeft', 3, 7, true)).toBe(3);
});
