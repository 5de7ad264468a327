// The same thing asked for again: what a later ask has brought isn't told of the earlier ones as a failure.
import type { AskDecision, ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { hasDelivery } from './waiting.ts';

const REPEAT_MS = 60 * 60_000;

type Asked = Pick<TeammateAsk, 'text' | 'createdAt'>;

/** A later repeat of this ask was answered. */
export function sentForLater(
  ask: ReceivedAsk,
  all: readonly ReceivedAsk[],
  decidedHere: Readonly<Record<string, AskDecision>> = {},
): boolean {
  return all.some(
    (later) =>
      later.target.id !== ask.target.id &&
      later.requester.userId === ask.requester.userId &&
      isLaterRepeat(ask, later) &&
      (later.target.status === 'SENT' ||
        later.target.status === 'APPROVED' ||
        decidedHere[later.target.id] === 'send'),
  );
}

/** A later repeat of this ask brought a file. */
export function answeredByLater(ask: TeammateAsk, all: readonly TeammateAsk[]): boolean {
  return all.some(
    (later) => later.id !== ask.id && isLaterRepeat(ask, later) && later.targets.some(hasDelivery),
  );
}

/** By what repeats have in common. */
export function repeatKey({ text }: Pick<Asked, 'text'>): string {
  return text.trim().toLocaleLowerCase();
}

function isLaterRepeat(ask: Asked, later: Asked): boolean {
  const after = Date.parse(later.createdAt) - Date.parse(ask.createdAt);
  return after > 0 && after <= REPEAT_MS && repeatKey(later) === repeatKey(ask);
}
