// Remembers which elements a person takes and which they pass over, and on which page they declined what.
import type { KeyValueStore } from '../../local-api/reading/memory-kv.ts';

export type SuggestionOutcome = 'accepted' | 'passed' | 'dismissed';
export type HabitCounts = Map<string, Record<SuggestionOutcome, number>>;

export interface PageDecline {
  kind: string;
  section: string;
  how: 'dismissed' | 'typed-past';
}

const TTL_S = 90 * 24 * 3600;
const MAX_PAGE_DECLINES = 20;

const habitsKey = (person: string) => `doc-ac:habits:${person}`;
const pageKey = (person: string, page: string) => `doc-ac:declines:${person}:${page}`;

/** What isn't a count is passed over. */
export function parseCounts(stored: Record<string, unknown> | null | undefined): HabitCounts {
  const counts: HabitCounts = new Map();
  for (const [field, value] of Object.entries(stored ?? {})) {
    const [, kind, outcome] = /^([a-z][a-z-]{0,23}):(accepted|passed|dismissed)$/.exec(field) ?? [];
    if (!kind) continue;
    const known = counts.get(kind) ?? { accepted: 0, passed: 0, dismissed: 0 };
    known[outcome as SuggestionOutcome] = Math.max(0, Number(value) || 0);
    counts.set(kind, known);
  }
  return counts;
}

/** Every write waits for the one before it, and every reading for all of them. */
export class KeyValueHabits {
  readonly #store: KeyValueStore;
  readonly #logger: { warn(line: string): void };
  pending: Promise<void> = Promise.resolve();

  constructor(store: KeyValueStore, logger: { warn(line: string): void }) {
    this.#store = store;
    this.#logger = logger;
  }

  async counts(person: string): Promise<HabitCounts> {
    await this.pending;
    return parseCounts(await this.#object(habitsKey(person)));
  }

  record(
    person: string,
    page: string,
    kind: string,
    outcome: SuggestionOutcome,
    section: string,
  ): Promise<void> {
    const written = this.pending.then(async () => {
      const counts = await this.#object(habitsKey(person));
      const field = `${kind}:${outcome}`;
      const next = { ...counts, [field]: String((Number(counts[field]) || 0) + 1) };
      await this.#store.set(habitsKey(person), JSON.stringify(next), TTL_S);
      if (outcome === 'accepted' || !page) return;
      const how = outcome === 'dismissed' ? 'dismissed' : 'typed-past';
      const declines = [{ kind, section, how }, ...(await this.#list(pageKey(person, page)))];
      await this.#store.set(pageKey(person, page), JSON.stringify(declines.slice(0, MAX_PAGE_DECLINES)), TTL_S);
    });
    this.pending = written.catch(() => this.#logger.warn('[doc-ac] habits write failed'));
    return written;
  }

  /** A dismissal counts for the whole page, a pass for its section. */
  async pageDeclines(person: string, page: string): Promise<PageDecline[]> {
    await this.pending;
    const seen = new Set<string>();
    return (await this.#list(pageKey(person, page))).filter(({ kind, section, how }) => {
      const place = `${kind} ${how === 'dismissed' ? '*' : section}`;
      return !seen.has(place) && seen.add(place);
    });
  }

  async #object(key: string): Promise<Record<string, unknown>> {
    const stored = await this.#read(key);
    return stored && typeof stored === 'object' && !Array.isArray(stored)
      ? (stored as Record<string, unknown>)
      : {};
  }

  async #list(key: string): Promise<PageDecline[]> {
    const stored = await this.#read(key);
    return Array.isArray(stored) ? stored : [];
  }

  async #read(key: string): Promise<unknown> {
    const text = await this.#store.get(key);
    if (!text) return null;
    try {
      return JSON.parse(text);
    } catch {
      this.#logger.warn('[doc-ac] malformed habits entry');
      return null;
    }
  }
}
