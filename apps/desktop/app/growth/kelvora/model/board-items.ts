// What lies on the board: which kinds of records there are, what a card is called, and in which order they come.
import {
  type Belief,
  type Decision,
  type Experiment,
  KELVORA_TYPES,
  type Observation,
  STRENGTHS,
  type Strength,
} from '#shared/service/growth/kelvora.ts';
import { rungOf } from './labels.ts';

export interface BoardItems {
  beliefs: Belief;
  evidence: Observation;
  experiments: Experiment;
  decisions: Decision;
}

export type Entity = keyof BoardItems;
export type BoardItem = BoardItems[Entity];
export type Sort = 'newest' | 'alpha' | 'weight';

/** Whether an observation of this kind can reach the top rung. */
export function canBeKelvora(type: string): boolean {
  return (KELVORA_TYPES as readonly string[]).includes(type);
}

export function titleOf(item: BoardItem): string {
  if ('statement' in item) return item.statement;
  return 'title' in item ? item.title : item.text;
}

/** How many of four pips are lit. The heavier evidence comes first in a list by weight. */
export function pipsOf(strength: Strength): number {
  return STRENGTHS.indexOf(strength) + 1;
}

/** A sorted copy. Equal ones stay in their order, and every other word than these sorts by age. */
export function sortItems<Item extends BoardItem>(items: readonly Item[], sort: string): Item[] {
  if (sort === 'alpha') return items.toSorted((a, b) => titleOf(a).localeCompare(titleOf(b)));
  if (sort === 'weight') return items.toSorted((a, b) => weightOf(b) - weightOf(a));
  return items.toSorted((a, b) => compare(b.createdAt ?? '', a.createdAt ?? ''));
}

function weightOf(item: BoardItem): number {
  if ('strength' in item) return pipsOf(item.strength);
  return 'statement' in item ? rungOf(item.signal) : 0;
}

function compare(a: string, b: string): number {
  return a < b ? -1 : Number(a > b);
}
