// An answer of the service may be older than what is shown: of each ask the later state stays.
import type {
  ReceivedAsk,
  ReceivedStatus,
  TargetStatus,
  TeammateAsk,
  TeammateTarget,
} from '../records/asks.ts';
import type { SealedOffer } from '../records/offers.ts';

/** A file that was arriving is waited for again when its computer couldn't send it. */
const SENT_RANK: Record<TargetStatus, number> = {
  waiting: 0,
  arriving: 0,
  declined: 1,
  expired: 1,
  cancelled: 1,
  sent: 2,
};

const ASK_RANK: Record<TeammateAsk['status'], number> = {
  OPEN: 0,
  EXPIRED: 1,
  DECLINED: 1,
  CANCELLED: 2,
  DONE: 2,
};

const OWNER_RANK: Record<ReceivedStatus, number> = {
  PENDING: 0,
  SEARCHED: 1,
  OFFERED: 2,
  APPROVED: 3,
  DECLINED: 4,
  SENT: 4,
};

export function mergeSent(shown: TeammateAsk | null | undefined, read: TeammateAsk): TeammateAsk {
  if (!shown) return read;
  const targets = new Map(shown.targets.map((target) => [target.id, target]));
  return {
    ...read,
    status: ASK_RANK[shown.status] > ASK_RANK[read.status] ? shown.status : read.status,
    targets: read.targets.map((target) => mergeTarget(targets.get(target.id), target)),
  };
}

function mergeTarget(shown: TeammateTarget | undefined, read: TeammateTarget): TeammateTarget {
  if (!shown) return read;
  const delivered = shown.delivered || read.delivered;
  if (SENT_RANK[shown.status] <= SENT_RANK[read.status]) return { ...read, delivered };
  const { status, delivery } = shown;
  return { ...read, status, delivery, delivered, decidedAt: read.decidedAt ?? shown.decidedAt };
}

/** `ordered`: the answer was asked for after the last change that was made here. */
export function mergeReceived(
  shown: ReceivedAsk | null | undefined,
  read: ReceivedAsk,
  { ordered = false }: { ordered?: boolean } = {},
): ReceivedAsk {
  if (!shown) return read;
  const [before, now] = [shown.target, read.target];
  if (OWNER_RANK[now.status] >= OWNER_RANK[before.status]) return read;
  if (before.status === 'APPROVED') {
    if (now.status === 'OFFERED' && now.sendFailed) return read;
    if (ordered && (now.status === 'OFFERED' || now.status === 'SEARCHED') && pickCleared(read)) return read;
  }
  return {
    ...read,
    target: { ...now, status: before.status, decidedAt: now.decidedAt ?? before.decidedAt },
  };
}

/** Nobody's choice stands any more. */
function pickCleared({ target }: ReceivedAsk): boolean {
  return !target.chosenAgentDeviceId && !target.decidedAt;
}

/** The offer takes the place of an older one from the same computer. */
export function sealIntoReceived(ask: ReceivedAsk, offer: SealedOffer): ReceivedAsk {
  const { target } = ask;
  const others = target.offers.filter(({ agentDeviceId }) => agentDeviceId !== offer.agentDeviceId);
  const isFirst = target.status === 'PENDING' || target.status === 'SEARCHED';
  return {
    ...ask,
    target: {
      ...target,
      offers: [...others, offer],
      status: isFirst ? 'OFFERED' : target.status,
      searchedAt: target.searchedAt ?? offer.searchedAt,
    },
  };
}
