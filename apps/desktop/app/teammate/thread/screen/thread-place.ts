// Where the screen keeps which thread is open: in the app that is its address, in a test or a demo nothing but memory.
import { createStore } from '../../../core/store.ts';

export interface ThreadPlace {
  subscribe(hear: () => void): () => void;
  /** The open thread's key; null as long as none was opened, and in the list of a narrow window. */
  get(): string | null;
  /** `asStep`: Back leads to where the person is now. */
  open(key: string | null, how: { asStep: boolean }): void;
  /** Goes back over the last step; false when there is none. */
  back(): boolean;
  /** Something opens over the thread: Back calls `onBack`. It has been closed otherwise when the answer is called. */
  over(onBack: () => void): () => void;
  /** The ask that a link wants to have shown. */
  askId(): string | null;
}

export function threadInMemory(first: string | null = null): ThreadPlace {
  const open = createStore(first);
  return {
    subscribe: open.subscribe,
    get: open.get,
    open: open.set,
    back: () => false,
    over: () => () => {},
    askId: () => null,
  };
}
