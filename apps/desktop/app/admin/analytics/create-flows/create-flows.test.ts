import { expect, test } from 'vitest';
import type { EntryRow, VersionFigures } from '#shared/service/admin/analytics/create-flows.ts';
import { CATALOG, chatStage, entrySections } from './entry-sections.ts';
import { eventLine } from './event-line.ts';
import { leftAtLabel } from './leave-labels.ts';
import { runKeyIn } from './run-address.ts';
import { versionDelta } from './version-delta.ts';

test.each([
  ['chat_answer', 'First answer'],
  ['chat_questions', 'Chat questions'],
  ['cowrite_setup', 'Vyr outline'],
  ['building:start', 'Start'],
  ['building:failed', 'Failed'],
  ['building:write', 'Build ▸ writing'],
  ['building:constructor', 'Build ▸ constructor'],
  ['somewhere', 'somewhere'],
])('%s is called %s', (key, label) => expect(leftAtLabel(key)).toBe(label));

test.each([
  [{ type: 'card', kind: 'analyze', payload: { v: 1, op: 'open', summary: 7 } }, 'analyze · open', ''],
  [{ type: 'card', kind: 'notice' }, 'notice · ', ''],
  [
    { type: 'end', kind: 'abandoned', payload: { v: 1, step: null, reason: 'pagehide' } },
    'ENDED · abandoned',
    'at — · reason: pagehide',
  ],
  [{ type: 'end', kind: 'failed', payload: { step: 'viewers', reason: 3 } }, 'ENDED · failed', 'at viewers'],
  [{ type: 'action', kind: 'stop', payload: { v: 1, step: 'viewers' } }, 'action · stop', ''],
  [
    { type: 'action', kind: 'attach', payload: { v: 1, ext: 'pdf', bytes: 12, data: { a: 1 } } },
    'action · attach',
    'ext: pdf · bytes: 12 · data: {"a":1}',
  ],
] as const)('an event is a line: %j', (event, label, detail) =>
  expect(eventLine(event)).toEqual({ label, detail }),
);

test.each([
  ['https://app.lumivex.test/app/harbour?view=create&cs=Ab12cd&x=1', 'Ab12cd'],
  ['https://app.lumivex.test/?cs=one&next=/app?CS=two2', 'two2'],
  ['  run-2026-12-28-36-0 ', 'run-2026-12-28-36-0'],
  ['   ', ''],
])('%j looks for %j', (text, key) => expect(runKeyIn(text)).toBe(key));

const row = (about: Partial<EntryRow>): EntryRow => ({
  entry: 'menu',
  kind: 'deck',
  started: 5,
  finished: 2,
  leftAt: {},
  ...about,
});

test('runs are put together by what they make, and what can be made is always listed', () => {
  const sections = entrySections([
    row({ mode: null, going: 1, leftAt: { questions: 2 } }),
    row({ leftAt: { 'building:write': 1, questions: 1 } }),
    row({ kind: 'game' }),
    row({ kind: 'game', mode: null }),
  ]);
  expect(sections.map(({ entry, started }) => [entry, started])).toEqual([
    ['feed', 0],
    ['menu', 20],
    ['chat', 0],
  ]);
  expect(sections[0]!.rows.map(({ started }) => started)).toEqual(CATALOG.map(() => 0));
  const { rows } = sections[1]!;
  expect(rows[0]).toMatchObject({
    key: 'menu:deck',
    started: 10,
    finished: 4,
    going: 1,
    leave: { key: 'questions', n: 3 },
  });
  expect(rows.slice(CATALOG.length)).toMatchObject([{ key: 'menu:game', label: 'game', started: 10 }]);
});

test('what is written together with Vyr is no stage of chat', () => {
  const stage = { kind: 'doc', started: 4, answered: 3, handed: 2 };
  const rows = [stage, { ...stage, mode: null }, { ...stage, mode: 'vyr' }];
  expect(chatStage('doc-ai', rows)).toEqual({ started: 8, answered: 6, handed: 4 });
  expect([chatStage('deck-ai', rows), chatStage('constructor', rows)]).toEqual([null, null]);
});

/** "40@0.5": 40 runs with a rate of 0.5. */
const version = (text: string | undefined): VersionFigures | undefined => {
  if (text === undefined) return undefined;
  const [n = 0, rate] = text.split('@').map(Number);
  const figure = { n, rate: rate ?? null };
  return { version: '1', since: '', measures: { finish: figure, runsPerHour: figure, medianMs: figure } };
};

test.each([
  [undefined, '40@0.5', 'no runs on this version yet'],
  ['40@0.5', undefined, 'no previous version to compare'],
  ['29@0.5', '40@0.5', 'too few yet on this version (29 ended runs)'],
  ['30@0.5', '29@0.5', 'too few on the previous version (29 ended runs)'],
  ['40', '40@0.5', 'this version has run under an hour'],
  ['40@0.5', '40@0', 'up from none (50% now)'],
])('%s after %s: %s', (current, previous, reason) => {
  const versions = { current: version(current), previous: version(previous) };
  expect(versionDelta('finish', versions)).toEqual({ kind: 'none', reason });
});

test.each([
  ['40@0', '±0%', 'flat', '40@0'],
  ['40@0.50495', '±0%', 'flat'],
  ['40@0.495', '−1%', 'down'],
  ['40@0.5125', '+3%', 'up'],
  ['40@0.4875', '−2%', 'down'],
])('%s is a change of %s', (current, label, direction, previous = '40@0.5') => {
  const versions = { current: version(current), previous: version(previous) };
  expect(versionDelta('finish', versions)).toMatchObject({ kind: 'change', label, direction });
});
