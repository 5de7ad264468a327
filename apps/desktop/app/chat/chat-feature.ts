// Whether there is a chat for this person. It is off until the chat itself says otherwise.

export interface ChatFeature {
  on: boolean;
  /** The service has said whether it is on. */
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
