// The cards of all files that were understood, for whoever asks again and again what is new.
import type { DeckNews, FirstBoxCard } from '../records/understood.ts';
import { type GateCheck, type IndexedRecord, type LabelWords, understoodOf } from './understood-of.ts';

export interface FeedNews extends DeckNews {
  /** From where to ask the next time. */
  cursor: number;
  /** How many cards there are. */
  total: number;
}

const AT_ONCE = 40;

export class UnderstoodFeed<Read extends IndexedRecord = IndexedRecord> {
  readonly #check: GateCheck<Read>;
  readonly #labelWords: LabelWords | undefined;
  /** Rises with each card that comes, changes or leaves. */
  #last = 0;
  /** By the file's id, in the order of their numbers: what changes is put at the end. */
  readonly #cards = new Map<string, { at: number; card: FirstBoxCard }>();
  readonly #gone = new Map<string, number>();

  constructor(check: GateCheck<Read>, labelWords?: LabelWords) {
    this.#check = check;
    this.#labelWords = labelWords;
  }

  get cursor(): number {
    return this.#last;
  }

  card(id: string): FirstBoxCard | null {
    return this.#cards.get(id)?.card ?? null;
  }

  see(record: Read): void {
    const card = understoodOf(record, this.#check, this.#labelWords);
    if (!card) {
      this.forget(record.id);
      return;
    }
    const known = this.#cards.get(card.id);
    if (known && sameCard(known.card, card)) return;
    this.#gone.delete(card.id);
    this.#cards.delete(card.id);
    this.#cards.set(card.id, { at: ++this.#last, card });
  }

  forget(id: string): void {
    if (this.#cards.delete(id)) this.#gone.set(id, ++this.#last);
  }

  /**
   * Of the cards that show something, `limit` at most; private ones and those that left come at once, for nothing of them may
   * stay to be seen.
   */
  since(cursor: number, limit = AT_ONCE): FeedNews {
    const fresh = [...this.#cards.values()].filter(({ at }) => at > cursor);
    const shown = fresh.filter(({ card }) => !card.private);
    const taken = shown.slice(0, Math.max(0, limit));
    const isAll = taken.length === shown.length;
    const upTo = isAll ? this.#last : (taken.at(-1)?.at ?? cursor);
    return {
      cards: fresh.filter(({ at, card }) => card.private || at <= upTo).map(({ card }) => card),
      gone: [...this.#gone].flatMap(([id, at]) => (at > cursor ? id : [])),
      cursor: upTo,
      total: this.#cards.size,
    };
  }
}

function sameCard(one: FirstBoxCard, other: FirstBoxCard): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
