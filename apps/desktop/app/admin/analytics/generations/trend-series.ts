// What was made from day to day, stacked by kind. Changes of existing work are never in it.
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import type { TrendSeries } from '../../charts/multi-series-trend.tsx';
import { OTHER_COLOR } from '../sheet/colors.ts';
import { CHAT_FILES_COLOR, KIND_COLOR, kindLabel, TREND_ORDER } from './kinds.ts';

type Kind = (typeof TREND_ORDER)[number];

/**
 * The cast is for the compiler alone; a kind that isn't in the list simply gives false.
 */
const isOwn = (kind: string): boolean => TREND_ORDER.includes(kind as Kind);
const isFromChat = (kind: string): boolean => kind.startsWith('chat_');
/**
 * Defined by what it is not, so a kind that nobody has listed yet still shows up under "Other".
 * Edits must be named here, or they would land there too.
 */
const isOther = (kind: string): boolean => !isOwn(kind) && kind !== 'edit' && !isFromChat(kind);

export function trendSeries({ daily }: Pick<GenerationStats, 'daily'>): TrendSeries[] {
  // Gives one sum for each day, 0 included, so the values stay in step with the days along the
  // axis.
  const valuesOf = (isMeant: (kind: string) => boolean): number[] =>
    daily.map(({ made }) =>
      Object.entries(made).reduce((sum, [kind, count]) => (isMeant(kind) ? sum + count : sum), 0),
    );
  // The tests for the series don't overlap, so a generation is counted once in the stack.
  const all = [
    ...TREND_ORDER.map((kind) => ({
      key: kind as string,
      label: kindLabel(kind),
      color: KIND_COLOR[kind]!,
      values: valuesOf((one) => one === kind),
    })),
    { key: 'chat', label: 'Chat files', color: CHAT_FILES_COLOR, values: valuesOf(isFromChat) },
    { key: 'other', label: 'Other', color: OTHER_COLOR, values: valuesOf(isOther) },
  ];
  // Series that are empty over the whole range are dropped. Colours were tied to the kinds before
  // this, so the rest keep theirs.
  return all.filter(({ values }) => values.some((count) => count > 0));
}
