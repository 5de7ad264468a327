// A search answers twice: at once by names, and again when it has understood what the words ask for, and looked into the
// files. Only the newest keystroke is worth any work.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { confidentCut } from '#shared/asks/results/cut.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { MineResult } from '#shared/teammate/records/mine.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';

/** Whoever looks for more of them says more. */
const MOST_ROWS = 200;
const QUERY_CHARS = 400;
/** An empty list isn't shown before it is sure. */
const EMPTY_WAIT_MS = 150;
/** While files are being read, the newest search is made again, ever more seldom, */
const AGAIN_MS = 1000;
/** as long as somebody may still be looking. */
const FOLLOW_MS = 5 * 60_000;

export function searchVerbs(core: AgentCore): MineAnswers<'search' | 'recent'> {
  const { ownFiles, log } = core;
  let newest = 0;

  /** Null once the person has typed on, or when it failed: what was found by name stands then. */
  async function lookInside(query: string, seq: number): Promise<FoundFile[] | null> {
    try {
      const found = await ownFiles.byWords(query, MOST_ROWS);
      return seq === newest ? found : null;
    } catch (error) {
      log.warn('[mine] not looked into the files', { code: errCode(error), len: query.length });
      return null;
    }
  }

  async function refined(query: string, seq: number, named: readonly FindRow[]): Promise<Found | null> {
    const found = await lookInside(query, seq);
    if (!found) return null;
    const known = new Set(named.map(({ ref }) => ref));
    const rows = [...named, ...found.filter(({ ref }) => !known.has(ref)).map(shown)];
    // Whoever knows the name wants all that have it; the words of a question fit many files a little.
    return named.length > 0 ? { rows } : { rows, cut: cutOf(found) };
  }

  return {
    async search(typed, number) {
      const seq = Number.isSafeInteger(number) ? number : 0;
      const query = typeof typed === 'string' ? typed.slice(0, QUERY_CHARS).trim() : '';
      const startedAt = performance.now();
      const answer = (stage: MineResult['stage'], found: Found, complete = false): MineResult => ({
        seq,
        stage,
        complete,
        ms: Math.round(performance.now() - startedAt),
        ...found,
      });
      newest = seq;
      if (!query) return answer('refined', { rows: [] }, true);

      const named = await ownFiles.byName(query, MOST_ROWS);
      if (seq !== newest) return answer('superseded', { rows: [] });
      const isRead = () => !ownFiles.isReading();
      const looked = refined(query, seq, named).then((found) => found && answer('refined', found, isRead()));
      const soon = named.length > 0 ? null : await Promise.race([looked, after(EMPTY_WAIT_MS)]);
      void follow(soon !== null);
      return soon ?? answer('instant', { rows: named });

      /** More is found as long as files are being read. */
      async function follow(isTold: boolean): Promise<void> {
        let result = await looked;
        if (result && !isTold) core.tellHost({ type: 'mine-results', result });
        const until = performance.now() + FOLLOW_MS;
        for (let wait = AGAIN_MS; result && !result.complete && performance.now() < until; wait *= 1.5) {
          await after(wait);
          if (seq !== newest) return;
          const complete = isRead();
          const found = await refined(query, seq, await ownFiles.byName(query, MOST_ROWS));
          result = found && answer('refined', found, complete);
          if (result) core.tellHost({ type: 'mine-results', result });
        }
      }
    },
    recent: (count) => ownFiles.newest(Math.min(Number(count) || 0, MOST_ROWS)),
  };
}

type Found = Pick<MineResult, 'rows' | 'cut'>;

function cutOf(rows: readonly FoundFile[]) {
  return confidentCut(rows, { breadth: 'any', topSure: (rows[0]?.p ?? 0) >= 0.8 });
}

/** Neither where the file lies nor what was read in it is of use to a window. */
function shown({ path: _, sha256: __, family: ___, checks: ____, ...row }: FoundFile): FindRow {
  return row;
}

function after(ms: number): Promise<null> {
  return new Promise((resolve) => setTimeout(resolve, ms, null));
}
