// What every dock is given, and what the screen tells all of them.
import { createContext } from 'react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { ThreadEnv } from '../../thread-env.ts';

export interface DockProps {
  r: ReceivedAsk;
  env: ThreadEnv;
  /** It plays its entrance. */
  isNew: boolean;
  /** The ask is decided: the next one may show. */
  onFold(targetId: string): void;
  /** The asker's key has changed and isn't accepted yet: nothing can be sent. */
  keyBlocked: boolean;
  /** The person has just turned to it from another dock of the same ask, whose button had the keyboard. */
  takesKeyboard?: boolean;
}

/** Asks the person's computer to search once more. */
export interface LookAgain {
  available: boolean;
  busy: boolean;
  phase: 'idle' | 'reading' | 'waiting' | 'slow' | 'looking';
  /** When it was asked last, in milliseconds. */
  since: number | null;
  canShareFolder: boolean;
  /** One more folder to look in, for those who ask: a team, a firm, or the person's own devices. */
  shareFolder(): Promise<void>;
  /** With other words, when they are given. True when the request went out. */
  lookAgain(words?: string): Promise<boolean>;
}

export interface Queue {
  q: {
    /** How many asks wait, this one included. */
    n: number;
    /** The place of this ask among those that wait, from 1. */
    i?: number;
    /** Shows the next one. */
    next(): void;
  };
  /** Who asks. */
  name: string;
  /** What is asked, where other rows stand between the ask and its dock: nobody is to answer the wrong one. */
  words: string | null;
}

export const QueueCtx = createContext<Queue | null>(null);
