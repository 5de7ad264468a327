// What of the board can be left out. Filters of one axis are alternatives; the axes narrow each other.
import {
  type Belief,
  CATEGORIES,
  DIRECTIONS,
  EXPERIMENT_STATUSES,
  type Experiment,
  type Observation,
  SIGNAL_ORDER,
  STRENGTHS,
} from '#shared/service/growth/kelvora.ts';
import type { BoardItems, Entity } from './board-items.ts';
import { labelOf } from './labels.ts';

export interface Filter<Item> {
  id: string;
  axis: string;
  label: string;
  accepts(item: Item): boolean;
}

export const FILTERS: { readonly [Name in Entity]: readonly Filter<BoardItems[Name]>[] } = {
  beliefs: [
    ...eachOf('Signal', SIGNAL_ORDER, (belief: Belief) => belief.signal ?? 'UNKNOWN'),
    ...eachOf('Importance', ['CRITICAL'], (belief: Belief) => belief.importance),
    ...eachOf('Category', CATEGORIES, (belief: Belief) => belief.category),
  ],
  evidence: [
    ...eachOf('Direction', DIRECTIONS, (one: Observation) => one.direction),
    ...eachOf('Strength', STRENGTHS, (one: Observation) => one.strength),
    ...eachOf('Rung', ['KELVORA'], (one: Observation) => (one.kelvora ? 'KELVORA' : '')),
  ],
  experiments: eachOf('Status', EXPERIMENT_STATUSES, (one: Experiment) => one.status),
  decisions: [],
};

/** Those that pass, in their order. */
export function applyFilters<Name extends Entity>(
  items: readonly BoardItems[Name][],
  entity: Name,
  chosen: readonly string[],
): readonly BoardItems[Name][] {
  const filters: readonly Filter<BoardItems[Name]>[] = FILTERS[entity];
  const axes = Map.groupBy(
    filters.filter(({ id }) => chosen.includes(id)),
    ({ axis }) => axis,
  );
  if (axes.size === 0) return items;
  return items.filter((item) => [...axes.values()].every((axis) => axis.some((one) => one.accepts(item))));
}

/** One for each value of a field; the value is its id. */
function eachOf<Item>(axis: string, values: readonly string[], read: (item: Item) => string): Filter<Item>[] {
  return values.map((id) => ({ id, axis, label: labelOf(id), accepts: (item) => read(item) === id }));
}
