// What the teammate's host tells, as the companion understands it.
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { CompanionEvent } from './reduce.ts';

/** None or one. `mine.asks` holds the person's own asks that were told of already, and grows. */
export function webEventToCompanion(
  event: TeammateHostEvent,
  at: number,
  mine: { asks: Set<string> },
): CompanionEvent[] {
  if (event.type === 'ask')
    return event.targetId ? [{ at, type: 'ask-arrived', targetId: event.targetId }] : [];
  if (event.type === 'received') {
    return [{ at, type: 'arrived', askId: event.file.askId || null, who: event.who || null }];
  }
  if (event.type !== 'update') return [];
  const { askId, targetId, status = '' } = event;
  // The asker hears small letters, the asked person capitals.
  if (/^[a-z]/.test(status)) {
    if (event.gift || mine.asks.has(askId) || (status !== 'waiting' && status !== 'arriving')) return [];
    mine.asks.add(askId);
    return [{ at, type: 'my-ask', askId }];
  }
  if (!targetId || status === 'PENDING') return [];
  if (status === 'OFFERED') return [{ at, type: 'ask-searched', targetId, outcome: 'offered' }];
  if (status === 'SEARCHED') return [{ at, type: 'ask-searched', targetId, outcome: 'skipped' }];
  return [{ at, type: 'decided', targetId, decision: 'other' }];
}

/** What is told of files on their way out, and of asks that have come to an end. */
export function wayEvents(event: TeammateHostEvent, at: number): CompanionEvent[] {
  if (event.type === 'transfer-progress') {
    const { targetId, bytesDone, bytesTotal } = event.progress;
    return [{ at, type: 'progress', targetId, pct: bytesTotal > 0 ? (100 * bytesDone) / bytesTotal : null }];
  }
  // Of a file that nobody has asked for, only its own status tells the end.
  if (event.type === 'mine-send-status') {
    return ['sent', 'failed', 'stopped'].includes(event.status.stage) ? [{ at, type: 'way-over' }] : [];
  }
  if (event.type !== 'update') return [];
  const { askId, targetId, status } = event;
  if (status === 'SENT' && targetId) return [{ at, type: 'sent', targetId }];
  // A value that was asked for comes without a file.
  return ['sent', 'declined', 'expired', 'cancelled'].includes(status) ? [{ at, type: 'answered', askId }] : [];
}
