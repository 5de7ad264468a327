// What the person has chosen among the files that a search found. The same words bring it first the next time. Nothing of it
// leaves this computer.
import { fold } from '#shared/text/fold.ts';
import type { AgentCore } from '../agent-core.ts';

export interface Picks {
  /** What was picked for these words before comes first; the rest stays in its order. */
  order<Row extends { ref: string }>(query: string, rows: readonly Row[]): Row[];
  /** The search with this number is for these words, and would begin with this file if nothing had been learned. */
  noteSearch(seq: number, query: string, first: string | undefined): void;
  /** Something was done with a file that this search had found, at this place of its answer. */
  noteAct(act: string, seq: number, ref: string, rank: number): void;
  /** The search was left, or another one begun. */
  noteEnd(): void;
  /** The file is the one that was meant. */
  learn(query: string, ref: string): void;
  facts(): PickFacts;
  forget(): Promise<void>;
}

export interface PickFacts {
  /** Searches after which a file was chosen. */
  labelled: number;
  /** Words and their files. */
  remembered: number;
  /** How often the first file was the right one. */
  right: number;
  /** How often the first file would have been the right one if nothing had been learned. */
  rightUnlearned: number;
}

interface Kept {
  /** The newest last. */
  picks: { words: string; ref: string; count: number }[];
  labelled: number;
  right: number;
  rightUnlearned: number;
}

interface Searched {
  words: string;
  first: string | undefined;
}

const MOST_PICKS = 2000;
/** Those of which an act may still be told. */
const MOST_SEARCHES = 500;
const MOST_COUNTED = 1000;
/** One letter begins too many words. */
const PREFIX_MIN = 2;
/** A look isn't a choice, and of "yes" the file's verdict has told already. */
const NO_PICK = new Set(['preview', 'yes', 'undo']);

export async function openPicks(core: Pick<AgentCore, 'store' | 'log'>): Promise<Picks> {
  const none = (): Kept => ({ picks: [], labelled: 0, right: 0, rightUnlearned: 0 });
  const kept = await core.store<Kept>('picks', none());
  const searches = new Map<number, Searched>();
  let run: { ref: string; rank: number; first: string | undefined } | null = null;

  const keep = (): void =>
    void kept.keep().catch(() => core.log.warn('[mine] what was picked is not kept', {}));

  function change(words: string, ref: string, by: 1 | -1): void {
    const { picks } = kept.value;
    const at = picks.findIndex((one) => one.words === words && one.ref === ref);
    const count = Math.min((picks[at]?.count ?? 0) + by, MOST_COUNTED);
    if (at >= 0) picks.splice(at, 1);
    if (count > 0) picks.push({ words, ref, count });
    picks.splice(0, picks.length - MOST_PICKS);
    keep();
  }

  return {
    order(query, rows) {
      const words = wordsIn(query);
      if (!words) return [...rows];
      const counts = new Map<string, number>();
      for (const pick of kept.value.picks) {
        const isMeant = pick.words === words || (words.length >= PREFIX_MIN && pick.words.startsWith(words));
        if (isMeant) counts.set(pick.ref, (counts.get(pick.ref) ?? 0) + pick.count);
      }
      if (counts.size === 0) return [...rows];
      return rows.toSorted((a, b) => (counts.get(b.ref) ?? 0) - (counts.get(a.ref) ?? 0));
    },
    noteSearch(seq, query, first) {
      searches.delete(seq);
      searches.set(seq, { words: wordsIn(query), first });
      if (searches.size > MOST_SEARCHES) searches.delete(searches.keys().next().value!);
    },
    noteAct(act, seq, ref, rank) {
      const search = searches.get(seq);
      if (!search || act === 'preview') return;
      if (act === 'undo') {
        if (run?.ref === ref) run = null;
        return change(search.words, ref, -1);
      }
      // The first choice says what was looked for.
      run ??= { ref, rank, first: search.first };
      if (!NO_PICK.has(act) && search.words) change(search.words, ref, 1);
    },
    noteEnd() {
      if (!run) return;
      kept.value.labelled++;
      if (run.rank === 0) kept.value.right++;
      if (run.ref === run.first) kept.value.rightUnlearned++;
      run = null;
      keep();
    },
    learn(query, ref) {
      const words = wordsIn(query);
      if (words) change(words, ref, 1);
    },
    facts() {
      const { picks, labelled, right, rightUnlearned } = kept.value;
      return { labelled, remembered: picks.length, right, rightUnlearned };
    },
    async forget() {
      run = null;
      searches.clear();
      kept.value = none();
      await kept.keep();
    },
  };
}

/** The same for "Lease, Ben" and "lease ben". */
function wordsIn(query: string): string {
  return (fold(query.normalize('NFC')).match(/[\p{L}\p{N}]+/gu) ?? []).join(' ');
}
