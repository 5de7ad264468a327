// Bounds that are written in one piece: "3分以上", "over 5mb".

import type { ClosedFilter, MoneyFilter } from '../../records/ask-reading.ts';
import { closed } from './closed.ts';
import type { KindContext } from './kind-context.ts';

export interface GluedAttr {
  filter: ClosedFilter;
  /** The folded text that said so. */
  cut: string;
}

/**
 * Without the g flag, test() keeps no position between calls, so this exported pattern can be
 * shared freely.
 */
export const NO_SPACES =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Hangul}\p{Script=Khmer}\p{Script=Lao}\p{Script=Myanmar}]/u;
const TWO_LETTERS = /^[a-z]{2}$/;

const TIMES: Readonly<Record<string, number>> = {
  千: 1e3,
  천: 1e3,
  万: 1e4,
  萬: 1e4,
  만: 1e4,
  亿: 1e8,
  億: 1e8,
  억: 1e8,
};

/**
 * Both patterns are built at first use from the closed word lists and then kept. They carry the g
 * flag, yet sharing them is harmless because matchAll works on a copy and leaves lastIndex alone.
 */
let pattern: RegExp | undefined;
let moneyPattern: RegExp | undefined;

/** Such bounds in a folded text, without those that were read already. */
export function gluedAttrs(folded: string, known: readonly ClosedFilter[], context: KindContext): GluedAttr[] {
  const { before, after, units } = closed();
  const found: GluedAttr[] = [];
  for (const match of folded.matchAll(gluedPattern())) {
    const [text, lead, number, unitWord, tail] = match as unknown as [
      string,
      string?,
      string?,
      string?,
      string?,
    ];
    const unit = units.get(unitWord!)!;
    // A word before the number wins over one after it; with neither, the amount is only "near".
    const op = (lead && before.get(lead)) || (tail && after.get(tail)) || 'near';
    // Lengths and page counts depend on the ask being about timed or paged things, even beside a
    // comparing word. Other units need that comparing word.
    const counts =
      unit.key === 'duration' ? context.timed() : unit.key === 'pages' ? context.paged() : op !== 'near';
    if (!counts) continue;
    const filter: ClosedFilter = { key: unit.key, op, value: Number(number) * unit.mult };
    // The operator is not compared: a bound with the same key and value as an earlier one is
    // dropped, so the earlier reading keeps its operator.
    const isKnown = [...known, ...found.map((attr) => attr.filter)].some(
      ({ key, value }) => key === filter.key && value === filter.value,
    );
    if (!isKnown) found.push({ filter, cut: text.trim() });
  }
  return found;
}

/** Amounts of money that are written in one piece: "5000円以上", "5만원 이상". */
export function gluedMoney(folded: string, context: KindContext): { filter: MoneyFilter; cut: string }[] {
  const { before, after } = closed();
  if (!moneyPattern) {
    const [lead, tail] = [before, after].map((words) =>
      oneOf([...words.keys()].filter((word) => NO_SPACES.test(word))),
    );
    moneyPattern = new RegExp(
      `(?:(${lead})\\s?)?(?<![\\d.,])(\\d[\\d.,]*)([千천万萬만亿億억])?\\s?(?:日元|人民币|円|元|块|塊|원|圆|圓|蚊)(?:\\s?(${tail}))?`,
      'gu',
    );
  }
  return [...folded.matchAll(moneyPattern)].flatMap(([text, lead, number, times, tail]) => {
    const op = (lead && before.get(lead)) || (tail && after.get(tail)) || 'near';
    // "5만원" gives 5 × 10,000 = 50,000, and "1,500円" gives 1500. Digits with several points, as in
    // "1.2.3", become NaN and are dropped by the finite check below.
    const value = Number(number!.replaceAll(',', '')) * (times ? TIMES[times]! : 1);
    const counts = Number.isFinite(value) && (op !== 'near' || context.money());
    return counts ? [{ filter: { op, value }, cut: text.trim() }] : [];
  });
}

function gluedPattern(): RegExp {
  if (!pattern) {
    const { before, after, units } = closed();
    const compares = (word: string): boolean => NO_SPACES.test(word) || TWO_LETTERS.test(word);
    // A two-letter unit is let in for sizes alone; other units must be in a script listed in
    // NO_SPACES.
    const measures = ([word, { key }]: [string, { key: string }]): boolean =>
      NO_SPACES.test(word) || (key === 'size' && TWO_LETTERS.test(word));
    const lead = oneOf([...before.keys()].filter(compares));
    const unit = oneOf([...units].filter(measures).map(([word]) => word));
    const tail = oneOf([...after.keys()].filter(compares));
    // The digits before a match belong to its number, or the number would be read at each of them.
    pattern = new RegExp(`(?:(${lead})\\s*)?(?<!\\d)(\\d+(?:\\.\\d+)?)\\s*(${unit})(?:\\s*(${tail}))?`, 'gu');
  }
  return pattern;
}

function oneOf(words: readonly string[]): string {
  // Alternation takes the first word that fits, so longer words go first, or a short one would
  // hide a longer one that begins with it.
  const sources = words
    .toSorted((a, b) => b.length - a.length)
    .map((word) => word.replace(/[.*+?^${}()|[\]\\/]/g, '\\$&'));
  // An empty alternation would match everywhere. This one matches nothing, so an optional group is
  // skipped and a required unit fails.
  return sources.length > 0 ? sources.join('|') : '(?!)';
}
