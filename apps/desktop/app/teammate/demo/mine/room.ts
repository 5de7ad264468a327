// How many files the person of the demo may still send.
import type { SendAddress, SendingRoom } from '#shared/teammate/records/own-sends.ts';

const EACH = 10_000;
const LIMITS = { perPersonHour: EACH, perPersonDay: 50_000, hour: 20_000, day: 100_000, batch: 100_000 };
const AGAIN_MS = 40 * 60_000;

/**
 * A caller asks `of` first and calls `note` once per file that it accepts; `note` itself refuses
 * nothing.
 */
export interface Room {
  note(to: SendAddress): void;
  of(to: SendAddress): SendingRoom;
}

export function sendingRoom(now: () => number = Date.now, each = EACH): Room {
  const sentTo = new Map<string, number>();
  // The prefix keeps a team apart from a person whose id reads the same.
  const keyOf = (to: SendAddress) => ('userId' in to ? to.userId : `team:${to.team}`);
  return {
    note(to) {
      sentTo.set(keyOf(to), (sentTo.get(keyOf(to)) ?? 0) + 1);
    },
    of(to) {
      const userId = keyOf(to);
      // Never below 0. After three files to one person, 9,997 of 10,000 are left, and resetsAt
      // lies 40 minutes ahead.
      const files = Math.max(0, each - (sentTo.get(userId) ?? 0));
      const { hour, day, perPersonDay } = LIMITS;
      return {
        files,
        hour,
        day,
        people: [{ userId, hour: files, day: perPersonDay }],
        limits: { ...LIMITS },
        resetsAt: files < EACH ? new Date(now() + AGAIN_MS).toISOString() : null,
      };
    },
  };
}
