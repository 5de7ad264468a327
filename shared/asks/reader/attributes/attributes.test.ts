/*
 * Feeds short asks to the readers of amounts, glued bounds, unit words and stop words, and
 * compares what they return. Amounts are read from the tokens of the ask at position 0, with the
 * marked amounts of the same text beside them. Language decides much here: the same word may count
 * in a German ask and not in an English one.
 */
import { describe, expect, test } from 'vitest';
import { workedMs } from '../../../../scripts/worked-ms.ts';
import { askTokens } from '../../time/tokens.ts';
import { askStops } from './ask-stops.ts';
import { closed, closedHits } from './closed.ts';
import { gluedAttrs } from './glued-attrs.ts';
import { kindContext } from './kind-context.ts';
import { markedAmounts, moneyAt } from './money-at.ts';

describe('amounts of money', () => {
  test.each([
    ['$1,200.50', { value: 1200.5, len: 2, approx: false, bare: false }],
    ['2k', { value: 2000, len: 1, approx: false, bare: false }],
    ['$200 something', { value: 250, len: 2, approx: true, bare: false }],
    ['€1.234', { value: 1234, len: 1, approx: false, bare: false }],
    ['200 dollars', { value: 200, len: 2, approx: false, bare: false }],
    ['2 triệu', { value: 2e6, len: 2, approx: false, bare: false }],
    ['12,50 €', { value: 12.5, len: 2, approx: false, bare: false }],
    ['300', null],
    ['may', null],
  ])('%s', (text, amount) => {
    // `len` counts tokens, not characters. "$200 something" becomes 250 and approximate, and takes
    // the second word along.
    expect(moneyAt(askTokens(text), 0, markedAmounts(text))).toEqual(amount);
  });

  test('a bare number counts where it is allowed', () => {
    // The last argument makes the difference: without it the same "300" gives null in the table
    // above.
    expect(moneyAt(askTokens('300'), 0, new Set(), true)).toMatchObject({ value: 300, bare: true });
  });
});

describe('bounds in one piece', () => {
  // Puts the cut text beside the filter, so that a row also shows which piece of the ask was used
  // up.
  const glued = (ask: string): unknown[] =>
    gluedAttrs(ask, [], kindContext(ask, askTokens(ask))).map(({ filter, cut }) => [
      filter.key,
      filter.op,
      filter.value,
      cut,
    ]);

  test.each([
    ['5mb', []],
    ['3分以上の動画', [['duration', 'gt', 180, '3分以上']]],
    ['3分の動画', [['duration', 'near', 180, '3分']]],
    ['3分の会議', []],
  ])('%s', (ask, filters) => {
    // Three minutes are 180 seconds. Without a comparison they count for a video but not for a
    // meeting.
    expect(glued(ask)).toEqual(filters);
  });

  test('long runs of digits are read once', () => {
    const started = workedMs();
    glued('1'.repeat(200_000));
    // Guards against a pattern that starts again at every digit, whose time would grow with the
    // square of the length.
    expect(workedMs() - started).toBeLessThan(500);
  });
});

test('units and comparisons come from every language', () => {
  expect(closed().units.get('minutes')).toEqual({ key: 'duration', mult: 60 });
  expect(closed().units.get('mb')).toMatchObject({ key: 'size' });
  expect(closed().before.get('longer than')).toBe('gt');
  expect(closed().countLead).toContain('latest');
  expect(closedHits('das grosste foto', 'biggest', ['de'])).toHaveLength(1);
  // The text is the same as above; only the languages searched differ.
  expect(closedHits('das grosste foto', 'biggest', ['en'])).toEqual([]);
});

test('stop words are those of the languages of the ask', () => {
  expect(askStops('die Rechnungen vom letzten Monat')('die')).toBe(true);
  // English asks refuse every word here, even "the".
  expect(askStops('the invoices from last month')('the')).toBe(false);
  expect(askStops('hóa đơn của tôi')('của')).toBe(false);
});
