/*
 * Checks the notification panel's logic without rendering it: sorting times into days, folding
 * notices into rows, placing the panel and filling the directory. The time now is fixed and handed
 * in, and the notices are built from one small maker, so the results don't depend on the day the
 * tests run. The directory test replaces fetch and the console's warning, and both are restored
 * after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { NotificationItem } from '#shared/service/notices.ts';
import { EMPTY_DIRECTORY, faceKey, readMore } from './directory.ts';
import { buildFeed, dayBucket } from './feed.ts';
import { placePanel } from './panel-place.ts';

const NOON = new Date(2026, 4, 20, 12).getTime();
const at = (day: number, hour = 0, minute = 0) => new Date(2026, 4, day, hour, minute).getTime();
/**
 * The id also sets the age: notice '3' is three milliseconds before noon, and so older than '1'.
 */
const notice = (id: string, more: Partial<NotificationItem> = {}): NotificationItem => ({
  id,
  type: 'publish',
  createdAt: NOON - Number(id),
  isRead: false,
  workspaceId: 'w',
  data: { actor: 'Ada' },
  ...more,
});

afterEach(() => vi.restoreAllMocks());

// The week reaches back to midnight six days before, the 14th; one millisecond earlier is already
// older. A time that can't be read also counts as older.
test.each([
  [at(20), 'today'],
  [at(19, 23, 59), 'yesterday'],
  [new Date(at(14)).toISOString(), 'week'],
  [at(14) - 1, 'older'],
  ['some day', 'older'],
])('%s is in "%s"', (time, day) => {
  expect(dayBucket(time, NOON)).toBe(day);
});

// Expected entries read key:items:unread. '1:3:2' is a row named after its newest notice, with
// three items of which two are unread, though they were given out of order.
test.each([
  ['a run of one person', [notice('3', { isRead: true }), notice('1'), notice('2')], ['1:3:2']],
  [
    'someone else between',
    [notice('1'), notice('2', { data: { actor: 'Ben' } }), notice('3')],
    ['1:1:1', '2:1:1', '3:1:1'],
  ],
  ['another workspace', [notice('1'), notice('2', { workspaceId: null })], ['1:1:1', '2:1:1']],
  ['no publishing', [notice('1', { type: 'comment' }), notice('2', { type: 'comment' })], ['1:1:1', '2:1:1']],
])('publish notices fold: %s', (_name, notices, entries) => {
  const [section] = buildFeed(notices, NOON);
  expect(section!.entries.map(({ key, items, unread }) => [key, items.length, unread].join(':'))).toEqual(
    entries,
  );
});

// In the first case the bell's right edge is 936, so left is 936 - 392 = 544, and the 742 pixels
// below are cut to 640. In the last, only 92 remain below against 648 above.
test.each([
  [
    'below, at the right edge',
    [900, 10],
    [1000, 800],
    { left: 544, top: 50, width: 392, placeAbove: false, maxHeight: 640 },
  ],
  ['in a narrow window', [200, 10], [300, 800], { left: 8, width: 284 }],
  ['above', [900, 660], [1000, 800], { top: 656, placeAbove: true, maxHeight: 640 }],
])('the panel stands %s', (_name, [left, top], [width, height], expected) => {
  const bell = { left: left!, top: top!, right: left! + 36, bottom: top! + 36 };
  expect(placePanel(bell, { width: width!, height: height! })).toMatchObject(expected);
});

// Seven requests in all: one for the list, four for a to d, then two for e and f. The refused b
// isn't asked again, and the third call asks nothing.
test('the members of four workspaces are read at a time, and a refusal ends nothing', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e', 'f'];
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    if (String(address).endsWith('/workspaces')) return Response.json(ids.map((id) => ({ id, name: id })));
    if (String(address).includes('/b/')) return Response.json({}, { status: 403 });
    return Response.json([{ displayName: ' Ada ', avatarUrl: '/ada.png' }, { displayName: ' ' }]);
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const notices = ids.map((workspaceId, id) => notice(String(id), { workspaceId }));
  const first = await readMore(EMPTY_DIRECTORY, notices);
  expect([...first!.faces]).toEqual(['a', 'c', 'd'].map((id) => [faceKey(id, 'Ada'), '/ada.png']));
  const second = await readMore(first!, notices);
  expect(second!.faces.size).toBe(5);
  expect(await readMore(second!, notices)).toBeNull();
  expect(fetched).toHaveBeenCalledTimes(7);
});
