/*
 * Pins down how a list of history events becomes rows for reading: which events are merged, which
 * are dropped, and how a summary is split into a line and a line below it. Each case gives events
 * in short form, turns them into full ones and compares the rows as strings.
 */
import { expect, test } from 'vitest';
import type { HistoryEvent, HistoryType } from '#shared/service/growth/kelvora.ts';
import { historyRows } from './history-rows.ts';

type Told = [type: HistoryType, summary: string, entityId?: string];

/**
 * Joins each row as line, sub and count, so "Weak → Strong | … | 3" is one row that stands for
 * three events. The ids are just positions, and the dates are empty because no case depends on
 * them.
 */
function rowsOf(...told: Told[]): string[] {
  const events = told.map(
    ([type, summary, entityId], i): HistoryEvent => ({ id: `${i}`, type, summary, entityId, createdAt: '' }),
  );
  return historyRows(events).map(({ line, sub, n }) => [line, sub, n].join(' | '));
}

/**
 * Without an id the event belongs to no known record, which the cases below use to show that such
 * moves stay apart.
 */
const moved = (change: string, id?: string): Told => ['SIGNAL_MOVED', `Signal of “Bakers pay”: ${change}`, id];
const recorded = (title: string, id: string): Told => [
  'OBSERVATION_RECORDED',
  `Observation recorded: ${title}`,
  id,
];

// Events come newest first: MODERATE → STRONG, EMERGING → MODERATE and WEAK → EMERGING of one
// record become Weak → Strong, with the old value from the last and the new one from the first. A
// move to the same value gives no row. Three new observations in a row are counted together, while
// the experiment after them starts its own row. In "Ten: calls: → DESIGNED" the last colon ends
// the title, so the title may hold colons itself.
test.each<[string, Told[], string[]]>([
  ['a change', [moved('WEAK → STRONG', 'a')], ['Weak → Strong | Belief · Signal of “Bakers pay” | 1']],
  [
    'a change to the same',
    [moved('WEAK → WEAK', 'a'), recorded('x', 'b')],
    ['Observation recorded: x | Observation | 1'],
  ],
  [
    'moves of one record',
    [moved('MODERATE → STRONG', 'a'), moved('EMERGING → MODERATE', 'a'), moved('WEAK → EMERGING', 'a')],
    ['Weak → Strong | Belief · Signal of “Bakers pay” | 3'],
  ],
  [
    'moves of two records, and of none',
    [moved('WEAK → STRONG', 'a'), moved('WEAK → STRONG', 'b'), moved('WEAK → STRONG'), moved('WEAK → STRONG')],
    Array(4).fill('Weak → Strong | Belief · Signal of “Bakers pay” | 1'),
  ],
  [
    'new records of one kind, then of another',
    [
      recorded('x', 'a'),
      recorded('y', 'b'),
      recorded('z', 'c'),
      ['EXPERIMENT_DESIGNED', 'Experiment designed: x', 'd'],
    ],
    ['3 observations recorded | Observation | 3', 'Experiment designed: x | Experiment | 1'],
  ],
  [
    'the top rung',
    [['OBSERVATION_RECORDED', 'KELVORA — three bakers paid a deposit', 'a']],
    ['three bakers paid a deposit | Observation · kelvora | 1'],
  ],
  [
    'an unknown kind',
    [['COMPANY_SOLD' as HistoryType, ': → is no change']],
    [': → is no change | Company sold | 1'],
  ],
  [
    'a change without an old value',
    [['EXPERIMENT_MOVED', 'Ten: calls: → DESIGNED', 'a']],
    ['→ *designed* | Experiment · Ten: calls | 1'.replaceAll('*', '')],
  ],
])('%s', (_, told, rows) => {
  expect(rowsOf(...told)).toEqual(rows);
});
