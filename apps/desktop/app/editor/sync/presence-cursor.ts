// Tells the others which element the person is on: at once, then at most once in an interval, with the newest of what
// came meanwhile.
import type { PresenceCursor } from '#shared/service/sync-events.ts';

export const AWARENESS_THROTTLE_MS = 120;

export interface CursorSender {
  /** Null: the person is on no element. That goes out at once. */
  update(cursor: PresenceCursor | null): void;
  /** The page is left: what still waits is not sent. */
  forget(): void;
}

export function createCursorSender(
  send: (cursor: PresenceCursor | null) => void,
  now: () => number = Date.now,
): CursorSender {
  let sentAt = -Infinity;
  let pending: PresenceCursor | null = null;
  let trailing: ReturnType<typeof setTimeout> | undefined;

  const forget = () => {
    clearTimeout(trailing);
    trailing = undefined;
    pending = null;
  };
  const sendNow = (cursor: PresenceCursor | null) => {
    forget();
    if (cursor) sentAt = now();
    send(cursor);
  };
  return {
    forget,
    update(cursor) {
      const wait = sentAt + AWARENESS_THROTTLE_MS - now();
      if (!cursor || wait <= 0) return sendNow(cursor);
      pending = cursor;
      trailing ??= setTimeout(() => sendNow(pending), wait);
    },
  };
}
