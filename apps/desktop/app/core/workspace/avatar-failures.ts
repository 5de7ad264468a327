// Pictures of workspaces that would not load. Each is left alone for a while, longer after every failure, and then
// tried again.
import { createStore } from '../store.ts';

export interface AvatarFailureRecord {
  /** In milliseconds since the epoch. */
  failedAt: number;
  /** How often it has failed so far. */
  strikes: number;
  /** The wait is over: the picture may be tried again. */
  expired: boolean;
  timer: ReturnType<typeof setTimeout>;
}

export const FIRST_WAIT_MS = 30_000;
const LONGEST_WAIT_MS = 30 * 60_000;

/** By the picture's address. */
export const avatarFailures = createStore<ReadonlyMap<string, AvatarFailureRecord>>(new Map());

export function markAvatarFailed(address: string, now = Date.now()): void {
  if (!address || isAvatarSuppressed(address)) return;
  const before = avatarFailures.get().get(address);
  clearTimeout(before?.timer);
  const strikes = (before?.strikes ?? 0) + 1;
  const timer = setTimeout(
    () => change(address, { failedAt: now, strikes, timer, expired: true }),
    retryDelay(strikes),
  );
  change(address, { failedAt: now, strikes, timer, expired: false });
}

export function markAvatarLoaded(address: string): void {
  const before = avatarFailures.get().get(address);
  if (!before) return;
  clearTimeout(before.timer);
  change(address, null);
}

/** Held back for now: the initials show instead. */
export function isAvatarSuppressed(address: string): boolean {
  return avatarFailures.get().get(address)?.expired === false;
}

export function retryDelay(strikes: number): number {
  return Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** (strikes - 1));
}

function change(address: string, record: AvatarFailureRecord | null): void {
  avatarFailures.update((records) => {
    const next = new Map(records);
    if (record) next.set(address, record);
    else next.delete(address);
    return next;
  });
}
