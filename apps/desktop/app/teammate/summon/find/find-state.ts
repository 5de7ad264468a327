// What the person has answered on the way to the one file they mean. Whoever shows the questions keeps it.
import type { FindHelpOption, FindHelpQuestion } from '#shared/asks/results/find-help.ts';
import type { FacetAnswer } from '#shared/asks/results/narrow.ts';

export interface FindAnswer extends FacetAnswer {
  option: FindHelpOption;
}

export interface FindState {
  /** Nothing is asked any more. */
  off: boolean;
  answers: readonly FindAnswer[];
  /** The refs that it isn't. */
  notThese: readonly string[];
  picked: string | null;
}

export const FIND_START: FindState = { off: false, answers: [], notThese: [], picked: null };

export function answer(
  state: FindState,
  { facet, source }: Pick<FindHelpQuestion, 'facet' | 'source'>,
  option: FindHelpOption,
): FindState {
  return { ...state, answers: [...state.answers, { facet, source, option }] };
}

export function unanswer(state: FindState, index: number): FindState {
  return { ...state, answers: state.answers.filter((_, at) => at !== index) };
}

export function notThese(state: FindState, refs: readonly string[]): FindState {
  return { ...state, notThese: [...new Set([...state.notThese, ...refs])] };
}

export function undoNotThese(state: FindState): FindState {
  return { ...state, notThese: [] };
}
