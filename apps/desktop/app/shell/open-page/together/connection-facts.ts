// What the shell knows of its connection and of saves that keep failing, for the one notice about them. A connection that
// is made again at once isn't worth a word.
import { setDeployDraining } from '../../../core/boot/deploy-resilience.ts';
import { pause } from '../../../core/pause.ts';
import { type ApiOptions, apiFetch } from '../../../core/service/api-client.ts';
import { createStore } from '../../../core/store.ts';
import { type SaveState, saveState } from '../saving/save-status.ts';

export interface ConnectionFacts {
  online: boolean;
  serverReachable: boolean;
  /** The service is being updated. */
  serverDraining: boolean;
  collabReconnecting: boolean;
  saveStuck: boolean;
  saveRecoveredPulse: boolean;
  backOnlinePulse: boolean;
}

export const RECONNECTING_AFTER_MS = 3000;
export const UNREACHABLE_AFTER_MS = 15_000;
export const STUCK_AFTER_MS = 15_000;
const PULSE_MS = 4000;

export const connectionFacts = createStore<ConnectionFacts>({
  online: true,
  serverReachable: true,
  serverDraining: false,
  collabReconnecting: false,
  saveStuck: false,
  saveRecoveredPulse: false,
  backOnlinePulse: false,
});

type Timer = ReturnType<typeof setTimeout>;

let isCut = false;
let isChecking = false;
let cutTimers: Timer[] = [];
let stuckTimer: Timer | undefined;
const pulses = new Map<string, Timer>();

export function installConnectionFacts(): void {
  note({ online: navigator.onLine });
  window.addEventListener('offline', () => note({ online: false }));
  window.addEventListener('online', () => {
    note({ online: true });
    if (!isCut) pulse('backOnlinePulse');
  });
  installSavingFacts();
}

/** All there is to know where pages are written without any connection. */
export function installSavingFacts(): void {
  saveState.subscribe(() => followSaving(saveState.get()));
}

/** The live connection to the service has dropped. */
export function connectionLost(): void {
  if (isCut) return;
  isCut = true;
  cutTimers = [
    setTimeout(() => note({ collabReconnecting: true }), RECONNECTING_AFTER_MS),
    setTimeout(() => note({ serverReachable: false }), UNREACHABLE_AFTER_MS),
  ];
}

/** The service has said that it ends for an update: what is missing comes back with the next connection. */
export function serviceUpdating(): void {
  setDeployDraining(true);
  note({ serverDraining: true });
}

/** It is there again, or nobody needs it any more. */
export function connectionMade(): void {
  if (connectionFacts.get().serverDraining) {
    setDeployDraining(false);
    note({ serverDraining: false });
  }
  if (!isCut) return;
  isCut = false;
  for (const timer of cutTimers) clearTimeout(timer);
  const wasTold = connectionFacts.get().collabReconnecting;
  note({ collabReconnecting: false, serverReachable: true });
  if (wasTold) pulse('backOnlinePulse');
}

/** A page has seen the service fail. When the shell gets no answer either, the person is told so until there is one. */
export async function confirmServiceReachable(): Promise<void> {
  if (isChecking) return;
  isChecking = true;
  while (!(await serviceAnswers())) {
    note({ serverReachable: false });
    await pause(UNREACHABLE_AFTER_MS);
  }
  if (!isCut) note({ serverReachable: true });
  isChecking = false;
}

/** Also while the live connection is down, pages may still be had. */
export async function isCutOff(): Promise<boolean> {
  const { online, serverReachable } = connectionFacts.get();
  return (
    !online || !(serverReachable || (await serviceAnswers({ noRetry: true, timeoutMs: ANSWERS_WITHIN_MS })))
  );
}

/** Whoever has pressed something doesn't wait longer. */
const ANSWERS_WITHIN_MS = 3000;

function serviceAnswers(options: ApiOptions = {}): Promise<boolean> {
  return apiFetch('GET', '/version', undefined, { silent: true, ...options }).then(
    () => true,
    () => false,
  );
}

/** Between two tries the page is "saving": only a save that succeeds ends the trouble. */
function followSaving({ status, cause, savedAt }: SaveState): void {
  if (status === 'retrying' || (status === 'error' && cause !== 'signin')) {
    stuckTimer ??= setTimeout(() => note({ saveStuck: true }), STUCK_AFTER_MS);
  } else if (status !== 'saving') {
    clearTimeout(stuckTimer);
    stuckTimer = undefined;
    // Another page that was just opened hasn't been saved yet, and nothing is while its person is signed out.
    if (connectionFacts.get().saveStuck && status === 'saved' && savedAt !== null) pulse('saveRecoveredPulse');
    note({ saveStuck: false });
  }
}

function pulse(name: 'saveRecoveredPulse' | 'backOnlinePulse'): void {
  note({ [name]: true });
  clearTimeout(pulses.get(name));
  pulses.set(
    name,
    setTimeout(() => note({ [name]: false }), PULSE_MS),
  );
}

function note(news: Partial<ConnectionFacts>): void {
  connectionFacts.update((facts) => ({ ...facts, ...news }));
}
