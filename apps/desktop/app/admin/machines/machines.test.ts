// What the staff read of the machines: times, states, and the log's own lines.
import { expect, test } from 'vitest';
import { workedMs } from '../../../../../scripts/worked-ms.ts';
import { translate } from '../../core/words/translate.ts';
import { formatDuration, stateLabel } from './inference-words.ts';
import { fmtTime, fmtUptime } from './machine-words.ts';
import { parseValidateFail } from './validate-fail.ts';

// Checks the pure functions behind the sections, mostly by tables of input and expected text. The
// uptimes lie on both sides of each change of unit: 59,999 ms is still seconds, 60,000 is a
// minute.
test.each([
  [59_999, '59s'],
  [60_000, '1m'],
  [3_599_000, '59m'],
  [3_600_000, '1h 0m'],
  [90_061_000, '1d 1h'],
])('an uptime of %i ms is %s', (ms, text) => expect(fmtUptime(ms)).toBe(text));

test('what is no time stays as it is', () => {
  expect([fmtTime(undefined), fmtTime('soon')]).toEqual(['—', 'soon']);
});

test.each([
  [59, '59s'],
  [60, '1m 0s'],
  [3600, '1h 0m'],
  [90_061, '1d 1h'],
])('the server is up for %i s: %s', (sec, text) => {
  // Goes through the real English words, so a missing or changed unit text fails here too.
  expect(formatDuration(sec, (key, parameters) => translate('en', key, parameters))).toBe(text);
});

test('a state that nobody knows is called so', () => {
  // Handing back the key itself tests the choice of key without any wording.
  const t = (key: string): string => key;
  // Every plain object inherits "constructor", so this fails if the lookup ever reaches inherited
  // names.
  expect([stateLabel('pending', t), stateLabel('constructor', t)]).toEqual([
    'sysadmin.inference.stateStarting',
    'sysadmin.inference.stateUnknown',
  ]);
});

/**
 * What each field holds when the line doesn't name it.
 */
const NOTHING = { file: '?', round: '?', callId: '?', rules: '', exhausted: false };

// The last row holds near misses: "profile=" ends in "file=" but names no file, and "exhausted"
// counts only in capitals.
test.each([
  ['[validate-fail] create', { ...NOTHING, tool: 'create' }],
  ['[validate-fail]', { ...NOTHING, tool: '?' }],
  [
    '[validate-fail] create file=a/b.html round=2 callId=c1 rules=[one two, three] EXHAUSTED',
    { tool: 'create', file: 'a/b.html', round: '2', callId: 'c1', rules: 'one two, three', exhausted: true },
  ],
  ['[validate-fail] create profile=x rules=[] exhausted', { ...NOTHING, tool: 'create' }],
])('%s', (line, failure) => expect(parseValidateFail('now', line)).toEqual({ ts: 'now', ...failure }));

test('any other line is none, and a long one without an end is read at once', () => {
  expect(parseValidateFail('now', 'PUT /api/v1/pages 200')).toBeNull();
  const began = workedMs();
  // 280,000 characters of openings that never close: a pattern that searched on from each of them
  // would take quadratic time.
  expect(parseValidateFail('now', `[validate-fail] create ${'rules=['.repeat(40_000)}`)?.rules).toBe('');
  expect(workedMs() - began).toBeLessThan(500);
});
