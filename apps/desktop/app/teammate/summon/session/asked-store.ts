// Whom the person has asked lately, and which people together: kept in this browser.
import { ASKED_BEFORE_KEY } from '../../../core/session/kept-of-person.ts';

export interface AskedGroup {
  /** Sorted. */
  ids: string[];
  /** How many times they were asked together. */
  count: number;
  /** When they were last asked together. */
  last: number;
}

export interface AskedBefore {
  groups: AskedGroup[];
  /** User ids, the newest first. */
  recent: string[];
}

const GROUPS_MAX = 20;
export const RECENT_MAX = 12;

/** Whatever can't be read counts as nothing. */
export function readStore(): AskedBefore {
  try {
    const { groups, recent } = Object(JSON.parse(localStorage.getItem(ASKED_BEFORE_KEY) ?? '')) as Record<
      string,
      unknown
    >;
    return {
      groups: listOf(groups).filter(isGroup).slice(0, GROUPS_MAX),
      recent: listOf(recent)
        .filter((id) => typeof id === 'string')
        .slice(0, RECENT_MAX),
    };
  } catch {
    return { groups: [], recent: [] };
  }
}

export function writeStore(asked: AskedBefore): void {
  try {
    localStorage.setItem(ASKED_BEFORE_KEY, JSON.stringify(asked));
  } catch {
    // The next ask begins without a memory.
  }
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

function isGroup(value: unknown): value is AskedGroup {
  const { ids, count } = Object(value) as Partial<AskedGroup>;
  return Array.isArray(ids) && Number.isFinite(count);
}
