// Reads what a model says of a played block: cards, a timeline, pairs, an order or groups.
import { BLOCK_LEN, COUNT } from './limits.ts';
import { clip, type Group, groupsOf, head, list, type PlayedHead, rec, typeOf } from './read-entries.ts';

export interface Card {
  front: string;
  back: string;
}

export interface TimelineEvent {
  date: string;
  title: string;
  detail: string;
}

export interface Pair {
  left: string;
  right: string;
}

/**
 * The literal in `type` tells the five specs apart, so a check of `type` is enough for TypeScript
 * to know whether `cards`, `events`, `pairs`, `items` or `groups` is there.
 */
export type FlashcardsSpec = PlayedHead & { type: 'flashcards'; cards: Card[] };
export type TimelineSpec = PlayedHead & { type: 'timeline'; events: TimelineEvent[] };
export type MatchingSpec = PlayedHead & { type: 'matching'; pairs: Pair[] };
export type OrderingSpec = PlayedHead & { type: 'ordering'; items: string[] };
export type SortingSpec = PlayedHead & { type: 'sorting'; groups: Group[] };
export type BlockSpec = FlashcardsSpec | TimelineSpec | MatchingSpec | OrderingSpec | SortingSpec;

/** Nothing when the answer names no played block, or holds too little for one. */
export function readBlockSpec(value: unknown): BlockSpec | undefined {
  const answer = rec(value);
  if (!answer) return undefined;
  const type = typeOf(answer);
  switch (type) {
    case 'flashcards': {
      // The length is tested after reading, so an entry that `readCard` turned down does not help
      // to reach the minimum in `COUNT.cards[0]`. The cases for events, pairs and items work the
      // same way.
      const cards = list(answer.cards, COUNT.cards[1], readCard, ({ front }) => [front]);
      return cards.length < COUNT.cards[0] ? undefined : { type, ...head(answer), cards };
    }
    case 'timeline': {
      // Date and title are joined into one key, so two events may share a date: "1969Launch" and
      // "1969Landing" are different keys.
      const events = list(answer.events, COUNT.events[1], readEvent, ({ date, title }) => [date + title]);
      return events.length < COUNT.events[0] ? undefined : { type, ...head(answer), events };
    }
    case 'matching': {
      // A text that stands twice on a side would have two right answers.
      const pairs = list(answer.pairs, COUNT.pairs[1], readPair, ({ left, right }) => [left, right]);
      return pairs.length < COUNT.pairs[0] ? undefined : { type, ...head(answer), pairs };
    }
    case 'ordering': {
      // An empty text becomes undefined, the same sign for an unusable entry that `readCard`,
      // `readEvent` and `readPair` give.
      const read = (item: unknown) => clip(item, BLOCK_LEN.item) || undefined;
      const items = list(answer.items, COUNT.items[1], read, (item) => [item]);
      return items.length < COUNT.items[0] ? undefined : { type, ...head(answer), items };
    }
    case 'sorting': {
      // Both limits go in whole, for the groups and for the items in each, so no length is tested
      // here; a missing result is passed on as it is.
      const groups = groupsOf(
        answer.groups,
        COUNT.groups,
        COUNT.groupItems,
        BLOCK_LEN.group,
        BLOCK_LEN.groupItem,
      );
      return groups && { type, ...head(answer), groups };
    }
    default:
      // A new kind of block needs a case above as well as its place in `BlockSpec`; without the
      // case its answer ends here as nothing.
      return undefined;
  }
}

function readCard(value: unknown): Card | undefined {
  const entry = rec(value);
  // A card needs both sides: when one is empty after clipping, the whole entry is dropped rather
  // than kept half blank.
  const [front, back] = [clip(entry?.front, BLOCK_LEN.front), clip(entry?.back, BLOCK_LEN.back)];
  return front && back ? { front, back } : undefined;
}

function readEvent(value: unknown): TimelineEvent | undefined {
  const entry = rec(value);
  const title = clip(entry?.title, BLOCK_LEN.event);
  const date = clip(entry?.date, BLOCK_LEN.date);
  // Only title and date are required. An event without a detail stays, with whatever text `clip`
  // gives for it.
  return title && date ? { date, title, detail: clip(entry?.detail, BLOCK_LEN.detail) } : undefined;
}

function readPair(value: unknown): Pair | undefined {
  const entry = rec(value);
  const [left, right] = [clip(entry?.left, BLOCK_LEN.side), clip(entry?.right, BLOCK_LEN.side)];
  return left && right ? { left, right } : undefined;
}
