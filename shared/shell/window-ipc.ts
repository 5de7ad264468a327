// The page's end of its line to the main process, as a bridge script finds it in its scope under the name `lxLine`.
// The page itself can't reach it: it sees only what the bridge script puts on its window.

import type {
  EventChannel,
  EventChannels,
  InvokeChannel,
  InvokeChannels,
  SendChannel,
  SendChannels,
} from './channels.ts';

export interface WindowIpc {
  /** One question, one answer. Rejects with the message of the handler's failure. */
  invoke<C extends InvokeChannel>(channel: C, ...args: Parameters<InvokeChannels[C]>): Promise<Answer<C>>;
  send<C extends SendChannel>(channel: C, ...args: Parameters<SendChannels[C]>): void;
  /** Gives the function that stops it. */
  on<C extends EventChannel>(channel: C, hear: (...args: Parameters<EventChannels[C]>) => void): () => void;
}

export type Answer<C extends InvokeChannel> = ReturnType<InvokeChannels[C]>;

/** What the main process says to a bridge script when the page loads. */
export interface BridgeFacts {
  /** The origin that the main window's app belongs to; empty when there is none. */
  webOrigin?: string;
  /** The system's name for itself, such as "darwin" or "win32". */
  platform?: string;
  /** Seals the token of the sign-in in the browser's storage: 32 bytes in hexadecimal digits. */
  tokenKey?: string;
}

export interface WindowLine extends WindowIpc {
  readonly facts: BridgeFacts;
  /** It was there, and isn't now: the program may have ended. */
  isLost(): boolean;
}
