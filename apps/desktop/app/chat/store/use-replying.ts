// Whether Vyr answers in the open conversation: in this window, or for another one.
import { useStore } from '../../core/store.ts';
import { chat, isAnsweredElsewhere, liveTurns, threadKey } from './chat-store.ts';

export function useIsReplying(): boolean {
  const key = useStore(chat, threadKey);
  const isHeard = useStore(liveTurns, (turns) => turns.get(key)?.done === false);
  const isElsewhere = useStore(chat, isAnsweredElsewhere);
  return isHeard || isElsewhere;
}
