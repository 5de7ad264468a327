// What each maker of cloud AI can be asked here.

export interface ChatMessage {
  role: 'system' | 'user' | 'assistant';
  content: string;
}

export interface VendorCall {
  key: string;
  /** The maker's usual one unless given. */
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

/** A key is tested while the person waits. */
export const TEST_WITHIN_MS = 20_000;
