// How many more files those can take who are chosen, and how many the sender may send at all.
import { useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { SendingRoom } from '#shared/teammate/records/own-sends.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { Recipient } from '../people/recipients.ts';

export interface ReadRoom {
  name: string;
  room: SendingRoom;
}

const MAX_READS = 12;
const READ_MS = 300;
const log = createLogger('summon');

/** Of the chosen ones, those whose room is known. Nobody waits for it: one file always has room enough to try. */
export function useSendRoom(
  { mine }: Pick<TeammateHost, 'mine'>,
  chosen: readonly Recipient[],
  files: number,
): ReadRoom[] | null {
  const [rooms, setRooms] = useState<ReadonlyMap<string, SendingRoom>>(new Map());
  const asked = useRef(new Set<string>());
  const isRead = mine?.allowance !== undefined && files > 1 && chosen.length > 0;
  const keys = chosen.map(({ key }) => key).join(' ');
  const latest = useRef(chosen);
  latest.current = chosen;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice is read, and another number of files.
  useEffect(() => {
    if (!isRead) return;
    const timer = setTimeout(() => {
      const fresh = latest.current.filter(({ key }) => !asked.current.has(key)).slice(0, MAX_READS);
      for (const { key, to, workspaceId } of fresh) {
        asked.current.add(key);
        mine!.allowance!({ to, workspaceId }).then(
          (room) => setRooms((now) => new Map(now).set(key, room)),
          (error) => log.warn('[send-room] not read', { code: errCode(error) }),
        );
      }
    }, READ_MS);
    return () => clearTimeout(timer);
  }, [isRead, keys, files, mine]);
  if (!isRead) return null;
  return chosen.flatMap(({ key, name }) => {
    const room = rooms.get(key);
    return room ? [{ name, room }] : [];
  });
}

/** Null as long as everybody has room for all. */
export function roomWords(
  t: Translate,
  locale: string,
  files: number,
  rooms: readonly ReadRoom[] | null,
  now = Date.now(),
): string | null {
  if (files <= 1 || !rooms?.length) return null;
  const { name, room } = rooms.reduce((least, one) => (one.room.files < least.room.files ? one : least));
  if (room.files >= files) return null;
  const figure = (value: number) => value.toLocaleString(locale);
  const resets = Date.parse(room.resetsAt ?? '');
  const isKnown = !Number.isNaN(resets);
  const { perPersonHour, perPersonDay } = room.limits;
  const key = room.files > 0 ? 'some' : 'none';
  return t(`teammate.all.room.${key}${isKnown ? '' : 'Later'}`, {
    name,
    now: figure(room.files),
    rest: figure(files - room.files),
    total: figure(files),
    perHour: figure(perPersonHour),
    perDay: figure(perPersonDay),
    time: (locale: string) => (isKnown ? whenWords(locale, resets, now) : ''),
  });
}

/** The hour, and the day unless it is today. */
export function whenWords(locale: string, ms: number, now = Date.now()): string {
  const at = new Date(ms);
  const isToday = at.toDateString() === new Date(now).toDateString();
  try {
    return at.toLocaleString(locale, {
      ...(!isToday && { weekday: 'short' }),
      hour: 'numeric',
      minute: '2-digit',
    });
  } catch {
    return at.toISOString().slice(11, 16);
  }
}

/** Null where the sender may send them all. A file counts once for each person. */
export function sendLimitWords(t: Translate, locale: string, files: number, people: number): string | null {
  const { giftBatchMaxFiles, giftFilesPerHour, giftFilesPerDay } = TEAMMATE_LIMITS;
  const figure = (value: number) => value.toLocaleString(locale);
  if (files <= 1) return null;
  if (files > giftBatchMaxFiles) return t('teammate.all.limit.press', { max: figure(giftBatchMaxFiles) });
  const each = Math.max(1, people);
  const total = files * each;
  if (total > giftFilesPerHour) {
    return t(each > 1 ? 'teammate.all.limit.hourPeople' : 'teammate.all.limit.hour', {
      total: figure(total),
      max: figure(giftFilesPerHour),
      now: figure(Math.floor(giftFilesPerHour / each)),
    });
  }
  return total > giftFilesPerDay
    ? t('teammate.all.limit.day', { total: figure(total), max: figure(giftFilesPerDay) })
    : null;
}
