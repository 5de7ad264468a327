// The first box beside the person's own search: what was understood of their files, and which of them the typed words mean.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { FirstBoxHit, FirstBoxReason, UnderstoodCard } from '#shared/teammate/records/understood.ts';
import { fold } from '#shared/text/fold.ts';
import type { AgentCore } from '../agent-core.ts';
import { cutOf, hasWords } from '../own-files/answer-keystroke.ts';
import { placesOf, wordsOf } from '../search/index-words.ts';

const MOST_MATCHES = 120;
const MOST_SPANS = 8;
const QUERY_CHARS = 400;

export function understoodVerbs({
  ownFiles,
  search,
}: Pick<AgentCore, 'ownFiles' | 'search'>): MineAnswers<'understood.since' | 'understood.match'> {
  return {
    'understood.since': (cursor) => search.own.understood(Number.isSafeInteger(cursor) ? cursor : 0),
    async 'understood.match'(typed, seq) {
      const began = performance.now();
      const text = typeof typed === 'string' ? typed.slice(0, QUERY_CHARS).trim() : '';
      const rows = text ? await rowsFor(text) : [];
      const known = new Map(rows.map((row) => [row.ref, row]));
      const found = await search.own.understoodCards([...known.keys()]);
      // Nobody learns from the box that a private file has these words.
      const cards = found.filter((card) => !card.private);
      const [first] = cards;
      const ids = cards.slice(0, MOST_MATCHES).map(({ id }) => id);
      return {
        seq,
        ids,
        found: cards.length,
        more: cards.length > ids.length,
        ms: Math.round(performance.now() - began),
        top: first ? hitOf(first, known.get(first.id)!, text) : null,
      };
    },
  };

  /** Names that begin so come first, then what is said in files. Letters in the middle of a name count where nothing else fits. */
  async function rowsFor(text: string): Promise<FindRow[]> {
    const byName = await ownFiles.byName(text, MOST_MATCHES);
    const found = await ownFiles.byWords(text, MOST_MATCHES * 2, byName);
    const words = wordsOf(text);
    const named = found.named.filter(({ name }) => {
      const own = wordsOf(name);
      return words.every((word) => own.some((one) => one.startsWith(word)));
    });
    const refs = new Set(named.map(({ ref }) => ref));
    const others = found.rows.filter((row) => !refs.has(row.ref) && hasWords(row));
    if (named.length + others.length > 0) return [...named, ...others];
    return found.named.length > 0 ? found.named : found.rows.slice(0, cutOf(found).shown);
  }
}

function hitOf(card: UnderstoodCard, { ref, why = [], snippet }: FindRow, typed: string): FirstBoxHit {
  const reasons = why.flatMap(({ k }): FirstBoxReason[] => (k === 'name' || k === 'content' ? [k] : []));
  const words = why.flatMap(({ terms = [] }) => terms.map(fold));
  const said = snippet ?? card.seen;
  // "Friday" was understood as a time, and may stand there all the same.
  const spans = placesOf(words.length > 0 ? words : wordsOf(typed), said, MOST_SPANS);
  return { ref, card, why: reasons, snippet: said, spans };
}
