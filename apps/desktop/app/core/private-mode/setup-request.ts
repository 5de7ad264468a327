// Asks the person to get this computer ready, and waits for what they say. The sheet that does so is loaded when it is asked
// for; where it can't be, nobody is kept from their own files by that.
import { createLogger } from '../log/logger.ts';
import { createStore } from '../store.ts';

/** "first" comes before Private Mode is turned on; the others offer one model. */
export type PrivateSetupMode = 'first' | 'pictures' | 'audio';

export interface PrivateSetupRequest {
  mode: PrivateSetupMode;
}

const MOUNT_WAIT_MS = 8000;
const log = createLogger('private-mode');

/** What is asked now. Reading it here doesn't count as a sheet on screen. */
export const privateSetupRequest = createStore<PrivateSetupRequest | null>(null);
const sheets = new Set<() => void>();
let waiting: ((mayGoOn: boolean) => void)[] = [];

/** True: go on, and turn Private Mode on. For the other modes, true says that the model is here. */
export function openPrivateSetup(
  mode: PrivateSetupMode = 'first',
  { mountWaitMs = MOUNT_WAIT_MS } = {},
): Promise<boolean> {
  privateSetupRequest.set({ mode });
  return new Promise((answer) => {
    waiting.push(answer);
    if (sheets.size > 0) return;
    setTimeout(() => {
      const isOpen = privateSetupRequest.get()?.mode === mode && waiting.includes(answer);
      if (sheets.size > 0 || !isOpen) return;
      log.warn('no setup sheet mounted; turning on without it');
      privateSetupRequest.set(null);
      waiting = waiting.filter((other) => other !== answer);
      answer(mode === 'first');
    }, mountWaitMs);
  });
}

export function currentPrivateSetupRequest(): PrivateSetupRequest | null {
  return privateSetupRequest.get();
}

/** For the sheet itself: as long as it listens, it is the one that answers. */
export function subscribePrivateSetup(hear: () => void): () => void {
  const end = privateSetupRequest.subscribe(hear);
  sheets.add(end);
  return () => {
    end();
    sheets.delete(end);
  };
}

/** Answers everybody who waits. */
export function settlePrivateSetup(mayGoOn: boolean): void {
  const answered = waiting;
  waiting = [];
  privateSetupRequest.set(null);
  for (const answer of answered) answer(mayGoOn);
}
