// Work that takes much of the service's computer, in a fair order.
import { PathLocks } from '../../desktop/main/workspace/path-locks.ts';
import type { Person } from '../accounts/people.ts';

/** For `turns`. Conversions and reports end by themselves before. */
export const MOST_TURN_MS = 360_000;

/**
 * Each person's own is done one after the other, so that whoever asks for ten pieces holds up themselves alone. All guests count as
 * one person: anybody can be as many of them as they like.
 */
export function ownTurns(): <T>(person: Pick<Person, 'id' | 'isGuest'>, work: () => Promise<T>) => Promise<T> {
  const lines = new PathLocks();
  return ({ id, isGuest }, work) => lines.run([isGuest ? '' : id], work);
}
