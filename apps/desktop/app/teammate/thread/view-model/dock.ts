// Which of the asks that wait on the person is to be decided next, and what they see for it.
import type { AskDecision, ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferSlot } from '../../model/model-state.ts';
import type { TeammateThread } from './thread.ts';
import { dockRows, dockVerdict, readingList } from './verdict.ts';
import { waitsOnMe } from './waiting.ts';

export type DockShape =
  'loading' | 'answer-sheet' | 'unreadable' | 'number' | 'notfound' | 'set' | 'options' | 'choose';

export interface DockChoice {
  r: ReceivedAsk;
  shape: DockShape;
  /** How many others wait. */
  queued: number;
  /** The target of the one after it, round to the first. */
  next: string | null;
  /** From 1. */
  pos: number;
}

export interface DockContext {
  deviceId: string | null;
  now: number;
  /** By target, until the service shows it. */
  decidedHere: Readonly<Record<string, AskDecision>>;
  /** The target that the person wants to see first. */
  prefer: string | null;
  slots: Readonly<Record<string, OfferSlot>>;
  /** No computer of the person's searches. */
  noAgent: boolean;
  /** The person can pick files on this device. */
  canAnswerHere: boolean;
}

export function dockFor(thread: TeammateThread, context: DockContext): DockChoice | null {
  if (thread.askingDeviceId) return null;
  const { deviceId, now, decidedHere, prefer, slots, noAgent, canAnswerHere } = context;
  const waiting = thread.received.filter(
    (ask) =>
      waitsOnMe(ask, deviceId, now) && (!decidedHere[ask.target.id] || isToBeTriedAgain(ask, decidedHere)),
  );
  const wanted = waiting.find(({ target }) => target.id === prefer);
  const tried = wanted ? [wanted, ...waiting.filter((ask) => ask !== wanted)] : waiting;
  for (const r of tried) {
    const byHand = noAgent && canAnswerHere;
    const shape = isSearching(r)
      ? byHand && 'answer-sheet'
      : dockShape(slots[r.target.id], { noAgent, canAnswerHere, ask: r });
    if (!shape) continue;
    const at = waiting.indexOf(r);
    const next = waiting.length > 1 ? waiting[(at + 1) % waiting.length]!.target.id : null;
    return { r, shape, queued: waiting.length - 1, next, pos: at + 1 };
  }
  return null;
}

export function dockShape(
  slot: OfferSlot | undefined,
  { noAgent, canAnswerHere, ask }: { noAgent: boolean; canAnswerHere: boolean; ask: ReceivedAsk },
): DockShape | null {
  const byHand = noAgent && canAnswerHere;
  if (!slot || slot.state === 'loading') return 'loading';
  if (slot.state === 'none') return byHand ? 'answer-sheet' : null;
  if (slot.state !== 'opened') return 'unreadable';
  const { offer } = slot;
  const rows = dockRows(offer);
  if (offer.fieldAsk && (offer.answers?.length || rows.length)) return 'number';
  const verdict = offer.decision === 'set' ? 'found' : dockVerdict(rows, ask.parsed);
  if (!rows.length || verdict === 'none' || offer.decision === 'none') {
    if (readingList(offer)) return null;
    return byHand ? 'answer-sheet' : 'notfound';
  }
  if (offer.decision === 'set' && rows.some(({ role, group }) => role === 'item' || group)) return 'set';
  const options = rows.filter(({ role }) => role === 'option').length;
  return rows.length > 1 && (offer.decision === 'options' || options > 1) ? 'options' : 'choose';
}

/** The decisions made here that the service shows by now. */
export function confirmedDecisions(
  received: readonly ReceivedAsk[],
  decidedHere: Readonly<Record<string, AskDecision>>,
): string[] {
  return received.flatMap(({ target: { id, status } }) => {
    const decided = decidedHere[id];
    if (!decided) return [];
    const isShown = decided === 'send' ? status === 'APPROVED' || status === 'SENT' : status === 'DECLINED';
    return isShown ? [id] : [];
  });
}

function isSearching({ target: { status, offers } }: ReceivedAsk): boolean {
  return status === 'PENDING' || (status === 'SEARCHED' && offers.length === 0);
}

function isToBeTriedAgain(
  { target: { id, status, sendFailed } }: ReceivedAsk,
  decidedHere: DockContext['decidedHere'],
): boolean {
  return decidedHere[id] === 'send' && status === 'OFFERED' && sendFailed !== undefined;
}
