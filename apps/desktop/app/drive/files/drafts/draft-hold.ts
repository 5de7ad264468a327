// The draft of what is open belongs to the window that writes it. As long as it does, nobody else is asked about it or goes on
// from it: its words may be half of what somebody is typing at this moment.
import { type DraftEntry, THIS_WINDOW } from './page-draft.ts';

export interface DraftHold {
  /** Of a lock that this window holds until it lets the draft go, or ends. */
  readonly name: string;
  letGo(): void;
}

const WINDOW = `lx-draft-holder:${THIS_WINDOW}`;
/** A window that is being left or loaded again holds its locks a moment longer. */
const WINDOW_ENDS_MS = 300;
const holds = new Set<DraftHold>();
let count = 0;
let isOver = false;

/** Null once this window no longer saves. */
export function holdDraft(): DraftHold | null {
  if (isOver) return null;
  const { promise, resolve } = Promise.withResolvers<void>();
  const hold = {
    name: `${WINDOW}:${++count}`,
    letGo() {
      holds.delete(hold);
      resolve();
    },
  };
  holds.add(hold);
  navigator.locks?.request(hold.name, () => promise).catch(() => {});
  return hold;
}

/** This window no longer saves: what it still keeps is offered in another one. */
export function letAllDraftsGo(): void {
  isOver = true;
  for (const hold of holds) hold.letGo();
}

export async function isHeldElsewhere({ holder }: DraftEntry): Promise<boolean> {
  if (!holder || holder.startsWith(WINDOW) || !navigator.locks) return false;
  const signal = AbortSignal.timeout(WINDOW_ENDS_MS);
  return navigator.locks
    .request(holder, { signal }, () => false)
    .catch((error: Error) => error.name === 'TimeoutError');
}
