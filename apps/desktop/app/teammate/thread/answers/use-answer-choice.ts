// Which of the found values goes to the asker, what its owner has changed in it, and whether the file's name goes with it.
import { useState } from 'react';
import type { ChoiceAnswer, OfferAnswer } from '#shared/teammate/records/offers.ts';
import type { Edited } from './evidence.ts';
import type { OwnerAnswerView } from './owner-answer-view.ts';

export interface AnswerChoice {
  /** "file" sends the file instead. */
  mode: 'number' | 'file';
  /** An `aref`. */
  selected: string | null;
  edited: Edited | null;
  hideName: boolean;
  /** The field for changing it is open. */
  editing: boolean;
  current: OfferAnswer | null;
  /** What is sent; null as long as nothing is chosen. */
  choice: { ref: string; answer: ChoiceAnswer } | null;
  setMode(mode: AnswerChoice['mode']): void;
  select(aref: string): void;
  setEdited(edited: Edited | null): void;
  setHideName(on: boolean): void;
  setEditing(on: boolean): void;
}

const HIDE_NAME_DEFAULT = false;

type Chosen = Pick<AnswerChoice, 'mode' | 'selected' | 'edited' | 'editing'>;

/** Other answers start it over. Whether the name is hidden stays as the owner has set it. */
export function useAnswerChoice(view: OwnerAnswerView | null): AnswerChoice {
  const answers = view?.state.kind === 'answers' ? view.state.answers : [];
  const key = answers.map(({ aref }) => aref).join(',');
  const [held, setHeld] = useState(() => ({ key, ...startOf(view) }));
  const [hideName, setHideName] = useState(HIDE_NAME_DEFAULT);
  const now = held.key === key ? held : { key, ...startOf(view) };
  if (now !== held) setHeld(now);
  const change = (news: Partial<Chosen>): void => setHeld((before) => ({ ...before, ...news }));

  const { mode, selected, edited, editing } = now;
  const current = answers.find(({ aref }) => aref === selected) ?? null;
  return {
    mode,
    selected,
    edited,
    hideName,
    editing,
    current,
    choice: mode === 'number' && current ? choiceOf(current, edited, hideName) : null,
    setMode: (next) => change({ mode: next }),
    select: (aref) => change({ selected: aref, edited: null, editing: false }),
    setEdited: (next) => change({ edited: next }),
    setHideName,
    setEditing: (on) => change({ editing: on }),
  };
}

function startOf(view: OwnerAnswerView | null): Chosen {
  const state = view?.state.kind === 'answers' ? view.state : null;
  return {
    mode: state ? 'number' : 'file',
    selected: state?.preselect ?? null,
    edited: null,
    editing: false,
  };
}

function choiceOf(
  { ref, aref }: OfferAnswer,
  edited: Edited | null,
  hideName: boolean,
): NonNullable<AnswerChoice['choice']> {
  return {
    ref,
    answer: { aref, ...(edited && { edited: edited.value }), ...(hideName && { hideName: true as const }) },
  };
}
