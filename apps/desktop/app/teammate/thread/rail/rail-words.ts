// What a row of the rail says: whose thread it is, what has happened there last, and when.
import { cutWhole } from '#shared/text/cut-whole.ts';
import { formatFor } from '../../../core/words/dates.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf, owned } from '../people/names.ts';
import { laterWhen } from '../sending/later-when.ts';
import { type RailLine, railLine } from '../view-model/rail-line.ts';
import type { TeammateThread } from '../view-model/thread.ts';
import type { Attention, TopRow } from './rail-view.ts';

/**
 * The same object goes on to railLine, so picking a line and wording it rest on one moment and one
 * device. A fixed now also lets the tests say which day it is.
 */
export interface RailWords {
  t: Translate;
  locale: string;
  now: number;
  deviceId: string | null;
  /** This device is one of the person's computers. */
  thisComputer: boolean;
  /** What is said of this device. */
  computerLine: string;
  /** The name of a file that came. */
  fileName(deliveryId: string): string | undefined;
  /** The name of a file that was sent, where it is known here. */
  sentName(targetId: string): string | undefined;
}

/**
 * Limit for the text of an ask. With 59 letters and then an emoji of two UTF-16 units, the limit
 * would fall inside the emoji, and cutWhole leaves it out whole.
 */
const TEXT_LENGTH = 60;
const DAY = 86_400_000;

/**
 * Only the team and the person's own devices get made-up names; everyone else keeps the name of
 * the thread. The name can be empty, so it is tested for truth and not just for null.
 */
export function rowName(
  { kind, name, askingDeviceId }: TeammateThread,
  { t, thisComputer }: Pick<RailWords, 't' | 'thisComputer'>,
): string {
  if (kind === 'team') {
    return name ? t('teammate.thread.rail.everyoneAt', { team: name }) : t('teammateStandalone.rail.everyone');
  }
  if (kind !== 'self') return name;
  if (askingDeviceId) return owned(t, 'teammate.thread.myDevice', name || t('teammate.thread.otherDevice'));
  // The computer's name helps only when looked at from another device. On the computer itself, or
  // without a name, the general words are used.
  return name && !thisComputer ? owned(t, 'teammate.thread.myNamed', name) : t('teammate.thread.myComputers');
}

/**
 * The first match wins: a warning about a key or device, then an invitation, then the last thing
 * that happened. A pinned thread with open at 1 therefore shows the ask and not the invitation.
 */
export function subLine(thread: TeammateThread, attention: Attention | undefined, words: RailWords): string {
  const { t } = words;
  if (attention) return attentionLine(attention, t);
  if (thread.pinned && !thread.open) {
    return t('teammate.thread.rail.invitedYou', { name: firstOf(thread.name) });
  }
  return lineWords(railLine(thread, words), thread, words);
}

/** Of a row above all threads. */
export function topWords(row: TopRow, t: Translate): string {
  if (row.k === 'safety') return t('teammate.thread.rail.checkSafety');
  const { device } = row;
  return device ? t('teammate.thread.rail.checkDevice', { device }) : t('teammate.thread.rail.checkDeviceAny');
}

/** A clock time today, a weekday within six days, else a date. */
export function railTime(at: number, now: number, locale: string): string {
  const date = new Date(at);
  const isToday = date.toDateString() === new Date(now).toDateString();
  // Today is the same calendar day in local time, not the last 24 hours: at 18:30, something from
  // 19:00 yesterday already gets a weekday. Staying below six days keeps a past weekday from being
  // the same as today's.
  const options: Intl.DateTimeFormatOptions = isToday
    ? { hour: 'numeric', minute: '2-digit' }
    : now - at < 6 * DAY
      ? { weekday: 'short' }
      : { month: 'short', day: 'numeric' };
  // Intl throws a RangeError on a malformed locale tag. The row then shows a plain date in the
  // default locale of the runtime, even for something from today.
  try {
    return formatFor(Intl.DateTimeFormat, locale, options).format(date);
  } catch {
    return date.toLocaleDateString();
  }
}

function attentionLine(attention: Attention, t: Translate): string {
  // The deviceId only completes the TopRow type; topWords does not read it. Sharing that function
  // keeps the row's words equal to those of the button above the threads.
  if (attention.k === 'own-device') return topWords({ ...attention, deviceId: '' }, t);
  const key = attention.k === 'safety' ? 'newCode' : 'newDevice';
  return t(`teammate.thread.rail.${key}`, { name: firstOf(attention.name) });
}

/**
 * Puts into words the case that railLine has picked. There is no default, so under strict null
 * checks a new kind of line fails to compile until it has words here.
 */
function lineWords(line: RailLine, thread: TeammateThread, words: RailWords): string {
  const { t, fileName, sentName } = words;
  const { kind } = thread;
  switch (line.k) {
    case 'asks':
      return cutWhole(line.text, TEXT_LENGTH);
    case 'arrived':
      // Until the file is ready fileName gives undefined, and the row says who it came from
      // instead.
      return fileName(line.deliveryId) ?? t('teammate.thread.rail.arrived', { name: firstOf(line.name) });
    case 'waiting':
      if (kind === 'self') return t('teammate.thread.rail.waitingSelf');
      if (kind === 'team') return t('teammate.thread.rail.waitingTeam');
      return t('teammate.thread.rail.waiting', { name: firstOf(line.name) });
    case 'couldnt':
      if (kind === 'team') return t('teammate.thread.couldntTeam');
      return t('teammate.thread.couldnt', { name: firstOf(line.name) });
    case 'sent': {
      // The line must have been made from this same thread, as subLine does it: its targetId is
      // looked up among the received asks, and the non-null assertion would throw if it were not
      // there.
      const { status, scheduled } = thread.received.find(({ target }) => target.id === line.targetId)!.target;
      // An approved answer with a schedule has not gone out yet, so the row says when it goes.
      // This has to come before the words for what was sent.
      if (status === 'APPROVED' && scheduled) {
        const when = laterWhen(Date.parse(scheduled.at), t, words.now);
        return t('teammate.later.goes', { name: firstOf(line.name), when });
      }
      // Comes before the file name is looked up, so something sent automatically reads that way
      // even where its name is known.
      if (line.auto) return t('teammate.thread.rail.sentAuto');
      const name = sentName(line.targetId);
      return name ? t('teammate.main.rail.sentFile', { name }) : t('teammate.thread.rail.sent');
    }
    case 'declined':
      return t('teammate.thread.rail.declined');
    case 'over':
      return t('teammate.thread.over');
    case 'empty':
      return emptyWords(thread, words);
  }
}

/** Nothing has happened there yet. */
function emptyWords(
  { kind, name, askingDeviceId, connection, person }: TeammateThread,
  { t, thisComputer, computerLine }: RailWords,
): string {
  switch (kind) {
    case 'team':
      return t('teammate.thread.rail.team');
    case 'self':
      if (askingDeviceId) return t('teammate.thread.rail.selfAgent');
      return thisComputer ? computerLine : t('teammate.thread.rail.self');
    case 'client':
      // A pending connection says so before its label is considered.
      if (connection?.status === 'PENDING') return t('teammate.thread.rail.pending');
      // A label counts only if it adds something: "Haas" is shown under the name Ben Okafor, but
      // under the name Haas the row falls back to the general word for a client.
      return connection?.label && connection.label !== name
        ? connection.label
        : t('teammate.thread.rail.client');
    case 'firm':
      // What it is to the person was written by the firm.
      return connection?.role
        ? t('teammate.conn.yourRole.named', { role: connection.role })
        : t('teammate.thread.rail.firm');
    case 'person': {
      // Only a device of kind "agent" counts. Without a person record the result is undefined,
      // which reads as having no app.
      const hasComputer = person?.devices.some((device) => device.kind === 'agent');
      return t(hasComputer ? 'teammate.thread.rail.askFor' : 'teammate.thread.rail.noApp');
    }
  }
}
