// What a document says of itself, as words that the text index can look up: the kinds of paper that it is, its months, and
// its numbers and codes.
import type { PeriodReading } from '#shared/asks/documents/periods.ts';
import type { FileReading } from './file-index.ts';

/** A fact as one word of the text index: "amount" and "1234.5" is "xamount1234p5". */
export function factWord(
  kind: 'paper' | 'surely' | 'genre' | 'state' | 'says' | 'time',
  value: string | number,
): string {
  return `x${kind}${String(value)
    .replace('.', 'p')
    .replace(/[^\p{L}\p{N}]+/gu, '')}`;
}

/** No word that a file says. */
export function isFact(term: string): boolean {
  return /^x(?:paper|surely|genre|state|says|time)/.test(term);
}

export function factsOf({ family, paper, periods, literals }: FileReading): string[] {
  const months = [...(paper?.months ?? []), ...monthsOf(periods)];
  const years = new Set([...months.map((month) => month.slice(0, 4)), ...(periods?.years.map(String) ?? [])]);
  return [
    ...(paper?.papers ?? []).map((kind) => factWord('paper', kind)),
    ...(family ? [factWord('surely', family)] : []),
    ...(paper?.genres ?? []).map((genre) => factWord('genre', genre)),
    ...(paper?.states ?? []).map((state) => factWord('state', state)),
    ...literals.map((literal) => factWord('says', literal)),
    ...[...new Set(months), ...years].map((time) => factWord('time', time)),
  ];
}

/** "2025-03"; a quarter is its three months. */
export function monthsOf(periods: PeriodReading | null): string[] {
  return (periods?.periods ?? []).flatMap(({ month, quarter, year }) => {
    const years = year ? [year] : (periods?.years ?? []);
    const months = month ? [month] : quarter ? [quarter * 3 - 2, quarter * 3 - 1, quarter * 3] : [];
    return years.flatMap((one) => months.map((at) => `${one}-${String(at).padStart(2, '0')}`));
  });
}
