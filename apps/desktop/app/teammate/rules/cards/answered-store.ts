// Suggestions that were answered since the page was opened. Their cards say what has become of them.
import { createStore } from '../../../core/store.ts';
import type { RuleSuggestion } from '../client/types.ts';

export interface AnsweredSuggestion {
  suggestion: RuleSuggestion;
  answer: 'yes' | 'undo';
}

/** By id. */
export const answeredStore = createStore<ReadonlyMap<string, AnsweredSuggestion>>(new Map());

export function noteAnswered(suggestion: RuleSuggestion, answer: AnsweredSuggestion['answer']): void {
  answeredStore.update((all) => new Map(all).set(suggestion.id, { suggestion, answer }));
}
