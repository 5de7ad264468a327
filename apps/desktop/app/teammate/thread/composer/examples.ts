// Folders with which a first ask may begin.
import type { TeammateState } from '../../model/model-state.ts';
import type { TeammateThread } from '../view-model/thread.ts';

const MOST = 3;

/**
 * Doubles go before the cut, so A, A, B, C gives A, B and C. One's own folders with mode "never"
 * stay out, and a thread without a person gives an empty list.
 */
export function examplesFor(
  { kind, person }: Pick<TeammateThread, 'kind' | 'person'>,
  { folders, people }: Pick<TeammateState, 'folders' | 'people'>,
): string[] {
  const names =
    kind === 'self'
      ? folders.filter(({ mode }) => mode !== 'never').map(({ name }) => name)
      : kind === 'team'
        ? people.flatMap(({ isMe, askableFolders = [] }) => (isMe ? [] : askableFolders))
        : (person?.askableFolders ?? []);
  return [...new Set(names)].slice(0, MOST);
}
