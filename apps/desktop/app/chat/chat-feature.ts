// Whether there is a chat for this person. It is off until it is known.
import { createStore, useStore } from '../core/store.ts';

export interface ChatFeature {
  on: boolean;
  /** Somebody has said whether it is on: the service, or the models of this computer. */
  known: boolean;
  /** It can take a request right now. */
  usable: boolean;
  /** It can build what it is asked for. */
  builds: boolean;
  /** Guests are offered it, and whether that is known yet. */
  shell: boolean;
  shellKnown: boolean;
}

export const NO_CHAT: ChatFeature = {
  on: false,
  known: true,
  usable: false,
  builds: false,
  shell: false,
  shellKnown: true,
};

export const chatFeature = createStore<ChatFeature>(NO_CHAT);

export function useChatFeature(): ChatFeature {
  return useStore(chatFeature);
}
