// What the shell and a frame tell each other about an AI edit: who holds an element, and which words it is about.

export interface AiEditLock {
  /** CSS selector of the held element; "body" holds the whole page. */
  selector: string;
  userId: string;
  userName: string;
  /** Milliseconds since 1970. */
  startedAt: number;
  sessionId: string;
}

/** Part of an element's text, found again later by its offsets and only if it still reads the same. */
export interface AiTextRange {
  /** Element id of the text's host. */
  hostId: string;
  /** Offsets in the host's text, in UTF-16 code units. */
  start: number;
  end: number;
  text: string;
  /** The selected markup, in one marked `span`. */
  html: string;
}

/** Marks the `span` around the markup of an `AiTextRange`. */
export const RANGE_WRAPPER_ATTR = 'data-lx-ai-range';

/** Stands for the session of a message that names none. */
export const DEFAULT_AI_SESSION = '__default';

export type RangeMiss = 'no-range' | 'host-gone' | 'text-changed' | 'error';

/** A request about what is selected comes back from the frame trimmed, and no longer than this. */
export const TARGET_REQUEST_MAX = 4000;
