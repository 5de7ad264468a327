// What the first box shows of a person's files: a card for each, and the best match for what they typed.
import type { DeckNews, FirstBoxCard } from '#shared/teammate/records/understood.ts';

/** A card as the deck holds it: a later one has a higher place, and a replaced one keeps its own. */
export type BoxCard = FirstBoxCard & { at: number };

export interface BoxDeck {
  /** In the order in which they came. */
  cards: readonly BoxCard[];
  /** How many didn't fit, private ones aside. */
  overflow: number;
  /** The place of the next new card. */
  next: number;
}

export const EMPTY_DECK: BoxDeck = { cards: [], overflow: 0, next: 0 };

/** The deck after the news; it holds `cap` cards at most. */
export function applyDelta(deck: BoxDeck, { cards, gone }: DeckNews, cap: number): BoxDeck {
  const left = new Set(gone);
  const held = new Map(deck.cards.filter(({ id }) => !left.has(id)).map((card) => [card.id, card]));
  let { overflow, next } = deck;
  for (const card of cards) {
    const before = held.get(card.id);
    if (before) held.set(card.id, { ...card, at: before.at });
    else if (held.size < cap) held.set(card.id, { ...card, at: next++ });
    else if (!card.private) overflow++;
  }
  return { cards: [...held.values()], overflow, next };
}

/** What stands on a card's tab. */
export type TabKey = 'tmo.box.tab.papers' | 'tmo.box.tab.pictures' | 'tmo.box.tab.scans' | 'tmo.box.tab.films';

export function tabKey(card: FirstBoxCard): TabKey | null {
  if (card.private) return null;
  if (card.kind === 'video') return 'tmo.box.tab.films';
  if (card.kind === 'doc') return 'tmo.box.tab.papers';
  return card.why === 'image-text' ? 'tmo.box.tab.scans' : 'tmo.box.tab.pictures';
}

/** Which cards carry a tab: spread over the deck, and never two side by side. */
export function tabbed(order: readonly FirstBoxCard[], max: number): Set<string> {
  const candidates = order.flatMap((card, at) => (tabKey(card) ? [{ id: card.id, at }] : []));
  const taken = new Map<string, number>();
  if (candidates.length === 0 || max <= 0) return new Set();
  const pace = Math.max(1, candidates.length / max);
  const spread = candidates.flatMap((_, n) => candidates[Math.floor(n * pace)] ?? []);
  for (const { id, at } of [candidates[0]!, candidates.at(-1)!, ...spread]) {
    if (taken.size >= max) break;
    if ([...taken.values()].every((other) => Math.abs(other - at) >= 2)) taken.set(id, at);
  }
  return new Set(taken.keys());
}
