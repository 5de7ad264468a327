// Many pictures look alike by name: a question or two, and a few of them to look at, lead to the one that is meant.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import {
  deriveFindHelp,
  FIND_HELP_MAX_OPTIONS,
  FIND_HELP_TILES,
  type FindHelpQuestion,
  findHelpWanted,
  isVisual,
} from '#shared/asks/results/find-help.ts';
import { narrowRows } from '#shared/asks/results/narrow.ts';
import { askKinds, kindOf } from '#shared/asks/results/row-kinds.ts';
import type { FindAnswer, FindState } from './find-state.ts';

export interface FindView {
  question: FindHelpQuestion | null;
  /** The files to look at. */
  tiles: readonly FindRow[];
  /** So many could still be the one. */
  fit: number;
  answers: readonly FindAnswer[];
  /** So many were set aside. */
  skipped: number;
  exhausted: boolean;
  only?: true;
}

export interface FindContext {
  /** What was asked for is known not to be there. */
  absent?: boolean;
  ask: string;
  now: number;
}

const LEAST_TO_ASK = 3;

/** `engine`: the question of the search itself. Null: it wants none. Undefined: it has no say. */
export function findView(
  all: readonly FindRow[],
  engine: FindHelpQuestion | null | undefined,
  state: FindState,
  { absent, ask, now }: FindContext,
): FindView | null {
  if (state.off || absent) return null;
  const rows = rowsOfAskedKind(all, ask);
  if (!rows) return null;
  const { answers, notThese } = state;
  const left = answers.length > 0 ? narrowRows(rows, answers, now) : rows;

  if (notThese.length > 0) {
    const others = left.filter(({ ref }) => !notThese.includes(ref));
    return {
      question: null,
      tiles: others.slice(0, FIND_HELP_TILES),
      fit: others.length,
      answers,
      skipped: notThese.length,
      exhausted: others.length === 0,
      ...(others.length === 1 && { only: true }),
    };
  }
  if (answers.length === 0) {
    const question = firstQuestion(rows, engine, { ask, now });
    return question && { ...NOTHING_YET, question, tiles: tilesOf(question, rows), fit: rows.length };
  }
  const answered = answers.map(({ facet }) => facet);
  const question = left.length >= LEAST_TO_ASK ? deriveFindHelp(left, { now, ask, answered }) : null;
  const tiles = question ? tilesOf(question, left) : left.slice(0, FIND_HELP_TILES);
  return {
    ...NOTHING_YET,
    question,
    tiles,
    fit: left.length,
    answers,
    ...(!question && tiles.length === 1 && { only: true }),
  };
}

/** The engine's question about the rows at hand; null when it doesn't part them. */
export function engineQuestion(help: FindHelpQuestion, rows: readonly FindRow[]): FindHelpQuestion | null {
  const here = new Set(rows.map(({ ref }) => ref));
  const kept = (refs: readonly string[]) => refs.filter((ref) => here.has(ref));
  const options = help.options
    .map((option) => ({ ...option, refs: kept(option.refs) }))
    .filter(({ refs }) => refs.length > 0)
    .slice(0, FIND_HELP_MAX_OPTIONS);
  if (options.length < 2) return null;
  const refs = kept(help.refs);
  return {
    ...help,
    options,
    refs: refs.length > 0 ? refs : rows.slice(0, FIND_HELP_TILES).map(({ ref }) => ref),
  };
}

const NOTHING_YET = { answers: [], skipped: 0, exhausted: false };

function firstQuestion(
  rows: readonly FindRow[],
  engine: FindHelpQuestion | null | undefined,
  about: { ask: string; now: number },
): FindHelpQuestion | null {
  if (engine === null) return null;
  const asked = engine && engineQuestion(engine, rows);
  return asked ?? (findHelpWanted(rows) ? deriveFindHelp(rows, about) : null);
}

/** All of them, unless the ask names a kind of picture. Null when there is none of it. */
function rowsOfAskedKind(all: readonly FindRow[], ask: string): readonly FindRow[] | null {
  const kinds: readonly (string | null)[] | null = askKinds(ask);
  if (!kinds) return all;
  const rows = all.filter((row) => isVisual(row) && kinds.includes(kindOf(row)));
  return rows.length > 0 ? rows : null;
}

function tilesOf({ refs }: FindHelpQuestion, rows: readonly FindRow[]): FindRow[] {
  return rows.filter(({ ref }) => refs.includes(ref)).slice(0, FIND_HELP_TILES);
}
