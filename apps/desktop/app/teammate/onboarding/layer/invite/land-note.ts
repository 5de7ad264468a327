// Where an invitation has led, kept over the one reload with which the new team's threads come.
import { isId } from '#shared/teammate/patterns.ts';
import { createLogger } from '../../../../core/log/logger.ts';

export interface LandNote {
  /** The team's id. */
  ws: string;
  at: number;
  /** The inviter's thread. */
  key: string | null;
  status: 'pending' | 'joined';
  /** The inviter's first name, and the team's. */
  name: string;
  team: string;
}

const KEY = 'lx.tm.landed';
const MOST_AGE_MS = 120_000;
const THREAD = 'person:';

const log = createLogger('tm-onboard');

export function putLandNote(note: Omit<LandNote, 'at'>): void {
  try {
    sessionStorage.setItem(KEY, JSON.stringify({ ...note, at: Date.now() }));
  } catch {
    // Then the threads open without a word about it.
  }
}

/** With `remove` it is gone afterwards, whatever it says. */
export function takeLandNote(remove: boolean): LandNote | null {
  try {
    const text = sessionStorage.getItem(KEY);
    if (remove) sessionStorage.removeItem(KEY);
    return text ? readLandNote(JSON.parse(text)) : null;
  } catch (error) {
    log.warn('[tm-onboard] land note unreadable', { name: Object(error).name });
    return null;
  }
}

function readLandNote(stored: unknown): LandNote | null {
  const { ws, at, key, status, name, team } = Object(stored) as Partial<Record<keyof LandNote, unknown>>;
  if (!isId(ws)) return null;
  if (typeof at !== 'number' || !(Date.now() - at <= MOST_AGE_MS)) return null;
  const cut = (text: unknown, most: number) => (typeof text === 'string' ? text.slice(0, most) : '');
  return {
    ws,
    at,
    key: typeof key === 'string' && key.startsWith(THREAD) && isId(key.slice(THREAD.length)) ? key : null,
    status: status === 'pending' ? 'pending' : 'joined',
    name: cut(name, 80),
    team: cut(team, 120),
  };
}
