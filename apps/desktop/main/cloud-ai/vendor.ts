// What each maker of cloud AI can be asked here.

export interface ChatMessage {
  role: 'system' | 'user' | 'assistant';
  content: string;
}

export interface VendorCall {
  key: string;
  /** One that this build knows unless given; makers retire theirs. */
  model?: string;
  /** Another address than the maker's own. */
  address?: string;
}

export interface VendorQuestion extends VendorCall {
  system: string;
  /** None of the role "system". */
  messages: ChatMessage[];
}

export interface Vendor {
  /** Asks the least that shows whether the key is good. May fail instead of answering false. */
  accepts(call: VendorCall): Promise<boolean>;
  stream(question: VendorQuestion): AsyncIterable<string>;
}

/**
 * Fails when a maker has ended its reply for any other reason than that it was done: half of an element must not take the place
 * of the whole. Nothing is said of the end before it has come.
 */
export function mustBeDone(reason: string | null | undefined): void {
  if (!reason || /^(?:end_turn|stop|stop_sequence|finish_reason_unspecified)$/i.test(reason)) return;
  throw new Error(`The reply was cut off: ${reason === 'length' ? 'max_tokens' : reason}`);
}

/** A key is tested while the person waits. */
export const TEST_WITHIN_MS = 20_000;
