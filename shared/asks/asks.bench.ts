// Reading asks while they are typed, once everything is warm. The reference cuts the same asks into words.
import type { Measure } from '#shared/measure.ts';
import { readAsk } from './reader/read-ask.ts';
import { parseRequestV2 } from './request/parse-request-v2.ts';
import { FIXTURES, SCRIPT_FIXTURES } from './warm/fixtures.ts';

const ASKS = [...FIXTURES, ...SCRIPT_FIXTURES];
const NOW = new Date(2026, 9, 15);
const ROUNDS = 9;

/** The middle of several rounds, in milliseconds for one ask. No ask comes twice, for readings are kept. */
function timeOf(read: (ask: string) => unknown): number {
  const round = (name: string): number => {
    const began = performance.now();
    for (const ask of ASKS) read(`${ask} ${name}`);
    return (performance.now() - began) / ASKS.length;
  };
  for (let warm = 0; warm < 3; warm++) round(`w${warm}`);
  const times = Array.from({ length: ROUNDS }, (_, at) => round(`r${at}`));
  return times.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]!;
}

const reference = (): number =>
  timeOf((ask) => [...new Intl.Segmenter(undefined, { granularity: 'word' }).segment(ask)]);

export const measures: Measure[] = [
  {
    name: 'an ask is parsed as a request, ms',
    run: async () => ({
      ours: timeOf((ask) => parseRequestV2(ask, { now: NOW })),
      reference: reference(),
      aim: { under: 2 },
    }),
  },
  {
    name: 'an ask is read whole, ms',
    run: async () => ({
      ours: timeOf((ask) => readAsk(ask, NOW.getTime())),
      reference: reference(),
      aim: { under: 10 },
    }),
  },
];
