import { expect, it } from 'vitest';
import { censusOf, gateEditorAiProps, isCensusRow } from './editor-ai.ts';
import { gateMotionPlayedProps } from './motion-play.ts';

it('lets known labels, capped numbers and answers through, and no text', () => {
  const given = {
    kind: 3,
    block: 'table',
    category: null,
    shown: '12',
    accepted: '',
    chars: 1e9,
    ms: 'soon',
    forced: true,
    rewrite: 'yes',
    id: 'a1b2c3d4',
    text: 'Dear Ada',
  };
  expect(gateEditorAiProps(given)).toEqual({
    feature: 'unknown',
    action: 'unknown',
    kind: 'unknown',
    block: 'table',
    shown: 12,
    chars: 10_000,
    forced: true,
    id: 'a1b2c3d4',
  });
});

it.each([
  ['autocomplete', 'local_tally', { shown: 3, accepted: 0 }, ['word||shown|3']],
  ['autocomplete', 'turned_off', {}, ['switch||turned_off|2']],
  ['autocomplete', 'accepted', { block: 'table' }, ['text|table|accepted|2']],
  ['page_intel', 'sheet_opened', { issues: 4 }, ['box||sheet_opened|2', 'issue||listed|4']],
  ['page_intel', 'sheet_opened', { issues: 'many' }, ['box||sheet_opened|2']],
  ['page_intel', 'chip_shown', { kind: 'issue' }, ['box||chip_shown|2']],
  ['page_intel', 'run', { category: 'dates' }, ['unknown|dates|run|2']],
  ['page_intel', 'tab_ask', { ask: 'fixed' }, ['prompt|fixed|tab_ask|2']],
  ['page_intel', 'clicked', { ask: 'fixed' }, ['prompt||clicked|2']],
  ['at_menu', 'opened', { trigger: 'slash' }, ['menu|slash|opened|2']],
  ['at_menu', 'dismissed', { how: 'blur' }, ['menu|blur|dismissed|2']],
  ['at_menu', 'asked', { kind: 'block' }, ['ask||asked|2']],
  ['at_menu', 'chosen', { kind: 'block', block: 'quiz' }, ['block|quiz|chosen|2']],
  ['at_menu', 'chosen', { kind: 'block', block: 'my-block' }, []],
  ['elsewhere', 'shown', {}, []],
])('counts %s %s %j', (feature, action, more, rows) => {
  const counted = censusOf({ feature, action, ...more }, 2.2);
  expect(counted.map(({ part, sub, action, n }) => [part, sub, action, n].join('|'))).toEqual(rows);
  expect(counted.every(isCensusRow)).toBe(true);
});

it.each([
  null,
  'text',
  { part: 'constructor' },
  { sub: 'My secret plan' },
  { action: 'toString' },
  { n: 0 },
  { n: 1.5 },
  { n: 1e9 },
])('receives no row with %j', (wrong) => {
  const row = { feature: 'autocomplete', part: 'text', sub: '', action: 'shown', n: 2 };
  expect([
    isCensusRow(row),
    isCensusRow(wrong && typeof wrong === 'object' ? { ...row, ...wrong } : wrong),
  ]).toEqual([true, false]);
});

it.each([
  [
    { play: '4f3a90ab', pct: 60, surface: 'feed', durationSec: 61.6, playedSec: 1e9, scenes: 99, speed: 1.234 },
    { play: '4f3a90ab', pct: 50, surface: 'feed', durationSec: 62, playedSec: 7200, scenes: 40, speed: 1.23 },
  ],
  [
    {
      play: 'harbour/My film.html',
      surface: 'Ada',
      speed: '2',
      voice: 'yes',
      captions: false,
      title: 'My film',
    },
    { play: 'unknown', pct: 0, captions: false },
  ],
  [{ speed: 3 }, { play: 'unknown', pct: 0, speed: 2 }],
  [{ speed: 0.25 }, { play: 'unknown', pct: 0, speed: 0.5 }],
])('tells of a film %j', (given, expected) => {
  expect(gateMotionPlayedProps(given)).toEqual(expected);
});
