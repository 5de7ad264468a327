// What an open ask is doing at this moment: whether the other computer was reached, is looking, or is waited for.
import type { ReceivedAsk, ReceivedStatus, StoredDelivery, TeammateAsk } from '../records/asks.ts';
import { askCardView } from './stages.ts';

/** An ask in which nothing has happened for so long doesn't keep anything awake. */
const PENDING_WINDOW_MS = 10 * 60_000;
/** After so long, a computer that was reached is looking. */
const LOOKED_AT_MS = 20_000;
/** After so long, a computer that was reached is waited for. */
const WAITING_AT_MS = 60_000;
const FIRST_SEEN_MAX = 500;

const OWNER_WAITING_ON_COMPUTER: ReadonlySet<ReceivedStatus> = new Set(['PENDING', 'SEARCHED', 'APPROVED']);

export interface LiveTimeline {
  sentAt: number;
  /** Whether the asked party was online when it was asked. */
  onlineAtAsk: boolean;
  /** When the asked party was first seen to be online, if it wasn't when it was asked. */
  onlineSeenAt?: number;
}

export interface LiveAskState {
  state: 'here' | 'arriving' | 'waiting' | 'online' | 'looked';
  /** When it changes by itself. */
  nextAt: number | null;
}

/** When this client first saw an ask; the oldest is forgotten first. */
const firstSeen = new Map<string, number>();

export function askSentAt(
  { id, createdAt }: TeammateAsk,
  timeline: LiveTimeline | null | undefined,
  now: number,
): number {
  if (timeline) return timeline.sentAt;
  const seen = firstSeen.get(id);
  const created = Date.parse(createdAt);
  // This device's clock may be behind the service's.
  if (created <= now) return Math.min(created, seen ?? created);
  if (seen !== undefined) return seen;
  if (firstSeen.size >= FIRST_SEEN_MAX) firstSeen.delete(firstSeen.keys().next().value!);
  firstSeen.set(id, now);
  return now;
}

export function liveAskState(
  ask: TeammateAsk,
  timeline: LiveTimeline | null | undefined,
  /** By the target's id. */
  arriving: Readonly<Record<string, unknown>>,
  fileReady: ((delivery: StoredDelivery) => boolean) | null | undefined,
  now: number,
): LiveAskState {
  const card = askCardView(ask);
  if (card.stage === 'arrived') {
    const deliveries = card.arrived.flatMap(({ delivery }) => delivery ?? []);
    const isHere = !deliveries.length || deliveries.some((delivery) => fileReady?.(delivery) ?? true);
    return { state: isHere ? 'here' : 'arriving', nextAt: null };
  }
  if (
    ask.targets.some(({ id, status }) => status === 'arriving' || (Object.hasOwn(arriving, id) && arriving[id]))
  )
    return { state: 'arriving', nextAt: null };
  if (!card.open) return { state: 'waiting', nextAt: null };

  const { sentAt, onlineAtAsk, onlineSeenAt } = timeline ?? {
    sentAt: askSentAt(ask, null, now),
    onlineAtAsk: false,
  };
  const reachedAt = onlineAtAsk ? sentAt : onlineSeenAt;
  if (reachedAt === undefined) return { state: 'waiting', nextAt: null };
  if (now < reachedAt + LOOKED_AT_MS)
    return { state: onlineAtAsk ? 'online' : 'waiting', nextAt: reachedAt + LOOKED_AT_MS };
  if (now < reachedAt + WAITING_AT_MS) return { state: 'looked', nextAt: reachedAt + WAITING_AT_MS };
  return { state: 'waiting', nextAt: null };
}

/** Whether anything is still under way, so that it is worth reading the asks again soon. */
export function anyPending({
  optimistic,
  opening,
  sent,
  received,
  now = Date.now(),
}: {
  /** Asks that are being made. */
  optimistic: number;
  /** Offers that are being opened. */
  opening: number;
  sent: readonly TeammateAsk[];
  received: readonly ReceivedAsk[];
  now?: number;
}): boolean {
  if (optimistic > 0 || opening > 0) return true;
  if (sent.some(({ targets }) => targets.some(({ transfer }) => transfer))) return true;
  if (received.some(({ target }) => target.transfer)) return true;
  const isRecent = (at: number) => now - at <= PENDING_WINDOW_MS;
  const lives = ({ expiresAt }: { expiresAt: string }) => !(Date.parse(expiresAt) <= now);
  return (
    sent.some((ask) => lives(ask) && isRecent(askLastAt(ask)) && askCardView(ask).open) ||
    received.some(
      (ask) =>
        lives(ask) &&
        isRecent(latest(ask.createdAt, ask.target.decidedAt, ask.target.searchedAt)) &&
        OWNER_WAITING_ON_COMPUTER.has(ask.target.status),
    )
  );
}

/** When something last happened in a sent ask. */
export function askLastAt({ createdAt, targets }: TeammateAsk): number {
  return latest(
    createdAt,
    ...targets.flatMap(({ decidedAt, delivery, transfer }) => [
      decidedAt,
      delivery?.firstDownloadedAt,
      transfer?.lastPartAt,
    ]),
  );
}

function latest(...times: (string | null | undefined)[]): number {
  return Math.max(...times.map((time) => Date.parse(time ?? '') || 0));
}
