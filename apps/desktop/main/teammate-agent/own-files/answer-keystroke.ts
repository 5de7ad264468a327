// A search answers twice: at once by names, and again when it has understood what the words ask for, and looked into the
// files. Only the newest keystroke is worth any work.
import type { FindRow, RowCut } from '#shared/asks/records/find-row.ts';
import { confidentCut } from '#shared/asks/results/cut.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { CueQuestion, MineResult } from '#shared/teammate/records/mine.ts';
import type { AgentCore, FoundByWords, FoundFile } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';

/** Whoever looks for more of them says more. */
const MOST_ROWS = 200;
const QUERY_CHARS = 400;
/** Nobody types more in one of them. */
const BOX_KEYSTROKES = 100_000;
const MOST_BOXES = 4;
/** An empty list isn't shown before it is sure. */
const EMPTY_WAIT_MS = 150;
/** While files are being read, the newest search is made again, ever more seldom. */
const AGAIN_MS = 1000;
/** So long somebody may still be looking, and the newest search is made again. */
const FOLLOW_MS = 5 * 60_000;
/** Nobody leaves a search open for longer. */
const SHOWN_MS = 60 * 60_000;

/** One word of a language that puts words together. */
const PLURAL = /(?<=^\p{L}{6,})(?:en|e|n)$/u;

interface Search {
  seq: number;
  query: string;
  /** The person has seen what was searched for instead, and wants their own words. */
  asTyped: boolean;
  startedAt: number;
}

export function searchVerbs(core: AgentCore): MineAnswers<'search' | 'answerDrive' | 'verdict' | 'unflag'> {
  const { ownFiles, log } = core;
  const { picks } = ownFiles;
  /** The newest of each search box: the person may have two windows. */
  const newest: Search[] = [];
  let looking: Promise<unknown> = Promise.resolve();

  /**
   * Null once the person has typed on, or when it failed: what was found by name stands then. One after another: of the letters
   * that come while it looks, only the last one's words are looked for.
   */
  function lookInside(search: Search, named: readonly FindRow[]): Promise<FoundByWords | null> {
    const found = looking.then(async () => {
      if (!newest.includes(search)) return null;
      try {
        const answer = await ownFiles.byWords(search.query, MOST_ROWS, named, !search.asTyped);
        return newest.includes(search) ? answer : null;
      } catch (error) {
        log.warn('[mine] not looked into the files', { code: errCode(error), len: search.query.length });
        return null;
      }
    });
    looking = found;
    return found;
  }

  async function refined(search: Search, named: readonly FindRow[]): Promise<MineResult | null> {
    // Whatever is read from now on may change the answer.
    const complete = !ownFiles.isReading();
    const found = await lookInside(search, named);
    if (!found) return null;
    if (named.length + found.rows.length === 0) {
      const others = await bySingular(search.query);
      if (others.length > 0) return refined(search, others);
    }
    const known = new Set(named.map(({ ref }) => ref));
    const facts = new Map(found.named.map((row) => [row.ref, shown(row)]));
    const others = found.rows.filter(({ ref }) => !known.has(ref)).map(shown);
    const all = [
      ...named.map((row) => ({ ...facts.get(row.ref), ...row })),
      // Beside a name, what has none of the words is far-fetched.
      ...(named.length > 0 ? others.toSorted((a, b) => Number(hasWords(b)) - Number(hasWords(a))) : others),
    ];
    const drives = ownFiles.drives.facts();
    const rows = chosenFirst(search, all);
    const wanted = named.length > 0 ? withWords(named, others) : cutOf(found);
    const cut = cutWith(wanted, all, rows);
    const missed = named.length === 0 && cut.how === 'closest' ? found.missed : null;
    const cue = named.length === 0 && found.cue ? withoutTold(found.cue, missed?.missed) : null;
    return {
      ...answerTo(search, 'refined', rows, complete),
      cut: { ...cut, ...missed },
      ...(named.length === 0 &&
        found.breadth === 'many' && {
          // "The lease and the certificate" are two files, however many leases there are.
          glance: { cardinality: 'several', likely: found.each || cut.shown },
        }),
      ...(cue && { cueQuestion: cue }),
      ...(found.whose && { whoseKnown: found.whose }),
      ...(found.spell && { spell: found.spell }),
      ...(found.wantsAll && { allOf: true }),
      ...(drives && { drives }),
    };
  }

  /** "Versicherungen", where files are called "Hausratversicherung": no list has all such words. */
  async function bySingular(query: string): Promise<FindRow[]> {
    const ending = PLURAL.exec(query)?.[0];
    return ending ? ownFiles.byName(query.slice(0, -ending.length), MOST_ROWS) : [];
  }

  function chosenFirst({ seq, query }: Search, rows: readonly FindRow[]): FindRow[] {
    picks.noteSearch(seq, query, rows[0]?.ref);
    return picks.order(query, rows);
  }

  /** The keystrokes of a box are counted on from wherever it began. */
  function note(search: Search): void {
    const at = newest.findIndex(({ seq }) => search.seq >= seq && search.seq - seq < BOX_KEYSTROKES);
    if (at >= 0) newest.splice(at, 1);
    newest.push(search);
    if (newest.length > MOST_BOXES) newest.shift();
  }

  function againWhere(isWanted: (search: Search) => boolean = () => true): void {
    for (const search of newest) if (search.query && isWanted(search)) void again(search);
  }

  /** Of a search that the person still looks at. */
  async function again(search: Search): Promise<MineResult | null> {
    const result = await refined(search, await ownFiles.byName(search.query, MOST_ROWS));
    if (result && newest.includes(search)) core.tellHost({ type: 'mine-results', result });
    return result;
  }

  // Whoever has pressed a file of a drive that was away waits for it.
  ownFiles.drives.onChange(() => {
    againWhere();
  });

  // A file on the screen may be another one by now: whoever sends it once more means the new one.
  ownFiles.allRead.add(() => {
    againWhere(({ startedAt }) => performance.now() - startedAt < SHOWN_MS);
  });

  return {
    async search(typed, number, options) {
      const query = typeof typed === 'string' ? typed.slice(0, QUERY_CHARS).trim() : '';
      const seq = Number.isSafeInteger(number) ? number : 0;
      const asTyped = options?.asTyped === true;
      const search: Search = { seq, query, asTyped, startedAt: performance.now() };
      note(search);
      if (!query) return answerTo(search, 'refined', [], true);

      const named = await ownFiles.byName(query, MOST_ROWS);
      if (!newest.includes(search)) return answerTo(search, 'superseded', []);
      const looked = refined(search, named);
      const soon = named.length > 0 ? null : await Promise.race([looked, after(EMPTY_WAIT_MS)]);
      void follow(soon !== null);
      return soon ?? answerTo(search, 'instant', chosenFirst(search, named));

      /** More is found as long as files are being read. */
      async function follow(isTold: boolean): Promise<void> {
        let result = await looked;
        if (result && !isTold) core.tellHost({ type: 'mine-results', result });
        const until = performance.now() + FOLLOW_MS;
        for (let wait = AGAIN_MS; result && !result.complete && performance.now() < until; wait *= 1.5) {
          await after(wait);
          if (!newest.includes(search)) return;
          result = await again(search);
        }
      }
    },
    verdict(query, ref, verdict) {
      if (typeof query === 'string' && typeof ref === 'string' && verdict === 'yes') picks.learn(query, ref);
    },
    async unflag(ref, isHarmless) {
      const file = await ownFiles.read(ref);
      if (!file) throw new AgentError('FILE_GONE', 404);
      await ownFiles.notPrivate.note(file, isHarmless === true);
      againWhere();
    },
    async answerDrive(answer) {
      await ownFiles.drives.answer(answer);
      againWhere();
    },
  };
}

function answerTo(
  { seq, startedAt }: Search,
  stage: MineResult['stage'],
  rows: FindRow[],
  complete = false,
): MineResult {
  return { seq, stage, complete, ms: Math.round(performance.now() - startedAt), rows };
}

/** Where no word names them, files of the very time and kind have about this. */
const OF_ALL_SAID = 0.5;
const AS_GOOD = 0.85;

export function cutOf({
  rows,
  breadth,
  isUnnamed,
}: Pick<FoundByWords, 'rows' | 'breadth' | 'isUnnamed'>): RowCut {
  const most = rows[0]?.score ?? 0;
  if (isUnnamed && breadth !== 'one' && most >= OF_ALL_SAID)
    return { shown: rows.findLastIndex(({ score = 0 }) => score >= most * AS_GOOD) + 1, how: 'confident' };
  // A paper that says it is of another time isn't meant, however well its words fit.
  const fitting = rows.map((row) => (row.checks ? { ...row, text: undefined, score: undefined } : row));
  const cut = confidentCut(fitting, { breadth, topSure: (rows[0]?.p ?? 0) >= 0.8 });
  // "Photos of the wedding" are all that lie there, and none of them is closer than the others.
  const alike =
    breadth === 'many' && most >= OF_ALL_SAID ? rows.filter(({ score }) => score === most).length : 0;
  return { ...cut, shown: Math.max(cut.shown, alike) };
}

/** What is said above the rows already isn't said once more. */
function withoutTold(cue: CueQuestion, told: RowCut['missed']): CueQuestion | null {
  if (!told || !('missing' in cue)) return cue;
  const missing = cue.missing.filter((one) => one !== (told === 'time' ? 'when' : told));
  return missing.length > 0 ? { ...cue, missing } : null;
}

/** Whoever knows the name wants all that have it, or say it. */
function withWords(named: readonly FindRow[], others: readonly FindRow[]): RowCut {
  return { shown: named.length + others.filter(hasWords).length, how: 'confident' };
}

export const hasWords = ({ why = [] }: FindRow) => why.length > 0;

/** What was sure to be shown still is, also when something else has come before it. */
function cutWith(cut: RowCut, rows: readonly FindRow[], ordered: readonly FindRow[]): RowCut {
  const sure = new Set(rows.slice(0, cut.shown));
  return { ...cut, shown: ordered.findLastIndex((row) => sure.has(row)) + 1 };
}

/** Neither where the file lies nor what was read in it is of use to a window. */
export function shown({ path: _, sha256: __, family: ___, checks: ____, ...row }: FoundFile): FindRow {
  return row;
}

function after(ms: number): Promise<null> {
  return new Promise((resolve) => setTimeout(resolve, ms, null));
}
