// Asks as each side sees them. What a target's computers have sealed goes only to the device that it is sealed for.
import type { RequestReading } from '#shared/asks/records/request-reading.ts';
import { parseRequest } from '#shared/asks/request/parse-request.ts';
import type {
  AskConnection,
  ReceivedAsk,
  ReceivedStatus,
  ReceivedTarget,
  TargetStatus,
  TeammateAsk,
  TeammateTarget,
  Transfer,
} from '#shared/teammate/records/asks.ts';
import type { Person } from '../accounts/people.ts';
import type { TeammateWorld } from './teammate-area.ts';
import type { KeptAsk, KeptDelivery, KeptTarget } from './teammate-store.ts';

/** Nothing more comes of such a target. */
const CLOSED = new Set<KeptTarget['status']>(['SENT', 'DECLINED', 'CANCELLED', 'EXPIRED']);

export function isClosed({ status }: KeptTarget): boolean {
  return CLOSED.has(status);
}

/** An ask is over when every asked person's side of it is. */
export function settle(ask: KeptAsk): void {
  // An ask that is already over isn't touched, so this may be called after any change of a target.
  // Two declined targets make it `DECLINED`; one declined and one expired make it `DONE`.
  if (ask.status !== 'OPEN' || !ask.targets.every(isClosed)) return;
  ask.status = ask.targets.every(({ status }) => status === 'DECLINED') ? 'DECLINED' : 'DONE';
}

/**
 * Both views are built anew from the store at each call and share `facts`. They differ in what
 * they tell of a target: the sender gets a simpler status and the stored delivery, the asked
 * person the offers and their own choices.
 */
export function askViews({ store, people, workspaces }: TeammateWorld) {
  // A person who is no longer found keeps the id and gets an empty name, so an old ask can still
  // be shown.
  const known = (userId: string): Pick<Person, 'id' | 'displayName'> =>
    people.find('id', userId) ?? { id: userId, displayName: '' };

  // What both sides may see. The connection is added only to an ask that came through one; the key
  // is left out otherwise, not set to null.
  const facts = ({ id, workspaceId, scope, text, reason, createdAt, expiresAt, connectionId }: KeptAsk) => ({
    id,
    workspaceId,
    scope,
    text,
    reason,
    createdAt,
    expiresAt,
    ...(connectionId && { via: 'connection' as const, connection: connectionOf(connectionId, workspaceId) }),
  });

  // A firm or connection that is gone gives an empty name or a null role instead of an error.
  const connectionOf = (id: string, workspaceId: string): AskConnection => ({
    id,
    firmName: workspaces.find((firm) => firm.id === workspaceId)?.name ?? '',
    role: store.connections.value.find((one) => one.id === id)?.role ?? null,
  });

  // Follows the order of the target's own list, so `findLast` on it means the delivery that was
  // added last. Ids whose delivery isn't kept any more drop out.
  const deliveriesOf = ({ deliveries }: KeptTarget): KeptDelivery[] =>
    deliveries.flatMap((id) => store.deliveries.value.find((delivery) => delivery.id === id) ?? []);

  /** The one that travels now. */
  const travelling = (target: KeptTarget) =>
    deliveriesOf(target).findLast(({ state }) => state === 'open' || state === 'paused');

  function targetView(target: KeptTarget): TeammateTarget {
    // A sealed delivery and a travelling one can exist side by side, as when a second file follows
    // the first. The view then says `'arriving'` and still offers the sealed one.
    const stored = deliveriesOf(target).findLast(({ state }) => state === 'sealed');
    const under = travelling(target);
    // The ids are listed only when there are at least two. With one sealed and one cancelled
    // delivery just one is left, and `deliveryIds` is missing.
    const here = deliveriesOf(target).filter(({ state }) => state !== 'gone' && state !== 'cancelled');
    // A closed target isn't shown as arriving even if a delivery is still open; its own status
    // wins.
    return {
      id: target.id,
      ownerId: target.ownerId,
      ownerName: known(target.ownerId).displayName,
      ownerAvatarUrl: null,
      status: under && !isClosed(target) ? 'arriving' : TOLD[target.status],
      delivered: target.delivered,
      decidedAt: target.decidedAt,
      ...(here.length > 1 && { deliveryIds: here.map(({ id }) => id) }),
      ...(target.answerSet && { answerSet: target.answerSet }),
      delivery: stored
        ? {
            id: stored.id,
            sizeBytes: stored.sizeBytes,
            keys: stored.keys,
            expiresAt: stored.expiresAt,
            firstDownloadedAt: stored.firstDownloadedAt,
          }
        : null,
      ...(under && { transfer: transferOf(under, false) }),
      ...(target.scheduled && !isClosed(target) && { delayed: { until: target.scheduled.at } }),
    };
  }

  function sentView(ask: KeptAsk): TeammateAsk {
    // With a gift the roles are swapped: the owner of the first target is the one who gives, so
    // the sender is read from there and not from `ask.from`. A gift must therefore have a target.
    const sender = ask.gift && known(ask.targets[0]!.ownerId);
    return {
      ...facts(ask),
      ...(sender && {
        origin: 'gift',
        from: { userId: sender.id, displayName: sender.displayName, avatarUrl: null },
        ...(ask.gift?.batch && { batchId: ask.gift.batch }),
      }),
      status: ask.status,
      targets: ask.targets.map(targetView),
    };
  }

  // The view is made for one device of the asked person, and two of their devices may get
  // different ones. With null they get no sealed offers.
  function receivedView(ask: KeptAsk, target: KeptTarget, deviceId: string | null): ReceivedAsk {
    const from = known(ask.from);
    const under = travelling(target);
    // One entry for each computer that has offered something; those whose offer isn't kept any
    // more are left out.
    const offers = target.offers.flatMap(({ agentDeviceId }) => {
      const kept = store.offerOf(target.id, agentDeviceId);
      if (!kept) return [];
      // An offer holds a sealed part for each device. If it has parts for d1 and d2, then d1 gets
      // its own and a device without one gets an empty object, so it still learns that there is an
      // offer.
      const mine = deviceId && Object.hasOwn(kept.offer, deviceId) ? { [deviceId]: kept.offer[deviceId]! } : {};
      return [{ ...kept, offer: mine }];
    });
    const look = store.wordOf('look', target, deviceId);
    const feedback = store.wordOf('feedback', target, deviceId);
    // `choice` goes only to the computer that was chosen. Optional keys are left out when there is
    // nothing to tell, so a reader has to check for their presence.
    const view: ReceivedTarget = {
      id: target.id,
      status: RECEIVED[target.status],
      searchedAt: target.searchedAt,
      offers,
      chosenAgentDeviceId: target.chosenAgentDeviceId,
      decidedAt: target.decidedAt,
      ...(target.auto && { auto: true }),
      ...(target.sendFailed && { sendFailed: target.sendFailed }),
      ...(target.scheduled && { scheduled: target.scheduled }),
      ...(target.lookAgain && { lookAgain: target.lookAgain }),
      ...(target.answerSet && { answerSet: target.answerSet }),
      ...(under && { transfer: transferOf(under, true) }),
      ...(target.choice && target.chosenAgentDeviceId === deviceId && { choice: target.choice }),
      ...(look && { look }),
      ...(feedback && { feedback }),
    };
    const workspace = workspaces.find(({ id }) => id === ask.workspaceId);
    // The asking person's devices come along with their public keys, and `requesterDeviceId` is an
    // empty string when the ask names no device.
    return {
      ...facts(ask),
      ...(workspace && { workspaceName: workspace.name }),
      parsed: readingOf(ask),
      requesterDeviceId: ask.deviceId ?? '',
      requester: {
        userId: from.id,
        displayName: from.displayName,
        avatarUrl: null,
        devices: store.devicesOf(from.id).map(({ id, publicKey, kind }) => ({ id, publicKey, kind })),
      },
      target: view,
    };
  }

  return { sentView, receivedView };
}

/**
 * `have` holds one record for each part that has arrived. Two parts of 4 bytes out of three parts
 * with 10 bytes give 8 of 10 bytes and 2 of 3 parts. Either side may cancel, but pausing and
 * resuming are the owner's, and just one of the two is possible at a time.
 */
export function transferOf(delivery: KeptDelivery, isOwner: boolean): Transfer {
  const have = Object.values(delivery.have);
  const paused = delivery.state === 'paused';
  return {
    deliveryId: delivery.id,
    bytesDone: have.reduce((sum, { bytes }) => sum + bytes, 0),
    bytesTotal: delivery.sizeBytes,
    partsDone: have.length,
    parts: delivery.parts,
    paused,
    lastPartAt: delivery.lastPartAt,
    permissions: { pause: isOwner && !paused, resume: isOwner && paused, cancel: true },
  };
}

/** Words that can't be read are still an ask. */
function readingOf({ text, createdAt }: KeptAsk): RequestReading {
  // Read against the day of the ask and not today's, so the same words give the same reading
  // whenever the view is made.
  try {
    return parseRequest(text, new Date(createdAt));
  } catch {
    // The whole text becomes the query and nothing is taken as recognised, so one odd ask doesn't
    // make the view fail.
    return { query: text, kinds: [], years: [], wantsLatest: false, names: [], lang: 'und' };
  }
}

/** Nothing, where it isn't sealed for the device. */
const TOLD: Record<KeptTarget['status'], TargetStatus> = {
  PENDING: 'waiting',
  SEARCHED: 'waiting',
  OFFERED: 'waiting',
  APPROVED: 'waiting',
  SENT: 'sent',
  DECLINED: 'declined',
  CANCELLED: 'cancelled',
  EXPIRED: 'expired',
};

/**
 * The asked person sees a cancelled or expired ask as declined, while `TOLD` keeps the three apart
 * for the sender. Both tables must name each status, so a new one doesn't compile until it is
 * placed in both.
 */
const RECEIVED: Record<KeptTarget['status'], ReceivedStatus> = {
  PENDING: 'PENDING',
  SEARCHED: 'SEARCHED',
  OFFERED: 'OFFERED',
  APPROVED: 'APPROVED',
  SENT: 'SENT',
  DECLINED: 'DECLINED',
  CANCELLED: 'DECLINED',
  EXPIRED: 'DECLINED',
};
