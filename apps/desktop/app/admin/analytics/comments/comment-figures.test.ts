import { expect, test } from 'vitest';
import type { CommentUse } from '#shared/service/admin/analytics/comments.ts';
import { deletionsNote, draftStats, publishedFunnel } from './boxes.ts';
import { editorDoors, summarizeDoors } from './doors.ts';
import { fmtDuration } from './duration.ts';

const SECOND = 1000;
const HOUR = 3600 * SECOND;

test.each([
  [59_400, '59s'],
  [59_500, '1m'],
  [89 * SECOND, '1m'],
  [90 * SECOND, '2m'],
  [3569 * SECOND, '59m'],
  [3570 * SECOND, '1h'],
  [61 * 60 * SECOND, '1h 1m'],
  [48 * HOUR - 60 * SECOND, '47h 59m'],
  [48 * HOUR, '2d'],
  [60 * HOUR, '3d'],
  [-5, '0s'],
  [Number.NaN, '—'],
])('%i ms is %s', (ms, text) => expect(fmtDuration(ms)).toBe(text));

test('doors of the toolbar come first; without doors nothing is a share of anything', () => {
  const door = (via: string, opens: number, people: number) => ({ via, opens, people, converted: 1 });
  const totals = {
    opens: 120,
    people: 10,
    converted: 30,
    toolbarOpens: 20,
    toolbarPeople: 5,
    toolbarConverted: 5,
  };
  const rows = [door('selection', 100, 9), door('toolbar_menu', 10, 2), door('toolbar_button', 10, 3)];
  const ui = { doors: { ...totals, rows }, reach: { toolbarPeople: 5, active: 50 } };
  expect(editorDoors(ui).map(({ key }) => key)).toEqual(['toolbar_button', 'toolbar_menu', 'selection']);
  expect(summarizeDoors(ui)).toEqual({
    toolbarShareOfOpens: 20 / 120,
    toolbarShareOfOpeners: 0.5,
    toolbarConversion: 0.25,
    pageConversion: 0.25,
    reach: 0.1,
  });
  expect([editorDoors(undefined), new Set(Object.values(summarizeDoors({ reach: ui.reach })))]).toEqual([
    [],
    new Set([null]),
  ]);
});

test('boxes are counted by where they were opened, and ways of giving up by how many took them', () => {
  const box = (scope: string, action: string, events: number, more = {}) => ({
    scope,
    action,
    events,
    ...more,
  });
  const widget: CommentUse['widget'] = [
    box('EDITOR', 'composer_open', 8),
    box('EDITOR', 'draft_abandoned', 1, { via: 'cancel' }),
    box('EDITOR', 'draft_abandoned', 2, { via: 'left_page' }),
    box('EDITOR', 'draft_abandoned', 1, { via: 'cancel', signedIn: true }),
    box('PUBLISHED', 'open', 9),
    box('PUBLISHED', 'composer_open', 4, { signedIn: true }),
    box('PUBLISHED', 'composer_open', 3),
  ];
  expect(draftStats({ widget }, 'EDITOR')).toEqual({
    opened: 8,
    abandoned: 4,
    byVia: [
      { via: 'cancel', count: 2 },
      { via: 'left_page', count: 2 },
    ],
  });
  expect(draftStats({ widget }, 'PREVIEW')).toEqual({ opened: 0, abandoned: 0, byVia: [] });
  expect(publishedFunnel({ widget }, 5)).toEqual({ opens: 9, boxSignedIn: 4, boxSignedOut: 3, posted: 5 });
});

test('what was deleted is said in words', () => {
  expect(deletionsNote([{ isReply: false, count: 1 }])).toBe(
    '1 thread · 0 replies — gone from every count above',
  );
  expect(deletionsNote([])).toBe('gone from every count above');
});
