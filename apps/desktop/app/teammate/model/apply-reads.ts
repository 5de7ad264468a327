// Folds what the service answers into what is shown. Nothing that is newer is undone, and no single answer takes an ask away.
import { errCode } from '#shared/crypto/err-code.ts';
import { isLocalId } from '#shared/teammate/lifecycle/local-id.ts';
import { mergeReceived, mergeSent, sealIntoReceived } from '#shared/teammate/lifecycle/merge.ts';
import { sameAsk } from '#shared/teammate/lifecycle/optimistic-ask.ts';
import { newArrivals } from '#shared/teammate/lifecycle/stages.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { SealedOffer } from '#shared/teammate/records/offers.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { Box } from './frame-scheduler.ts';
import type { ModelCore } from './model-state.ts';
import { seenOnline } from './people-reads.ts';
import { sameValue } from './same-value.ts';

/** An ask that nobody knows of any more is dropped after so long. */
const ORPHAN_LOCAL_MS = 10 * 60_000;

export function listReads(
  core: ModelCore,
  {
    isOnItsWay,
    onSent,
    onReceived,
  }: {
    /** Whether the outbox or a press that has just begun still holds it. */
    isOnItsWay(clientId: string): boolean;
    /** Hear of each new list. */
    onSent(sent: readonly TeammateAsk[]): void;
    onReceived(received: readonly ReceivedAsk[]): void;
  },
) {
  const { host, store, patch, order, absences } = core;
  /** Asks up to that moment aren't shown, by who asks. */
  const hidden = new Map<string, number>();
  let isFirstLoad = true;

  const isOrphan = ({ id, outbox, createdAt }: TeammateAsk): boolean =>
    isLocalId(id) &&
    outbox !== 'refused' &&
    !isOnItsWay(id) &&
    Date.parse(createdAt) < Date.now() - ORPHAN_LOCAL_MS;

  function applySent(
    workspaceId: string,
    asks: readonly TeammateAsk[],
    ticket: number,
    isWhole: boolean,
  ): void {
    const { workspaceId: shown, sent: before } = store.get();
    if (workspaceId !== shown) return;
    const result = new Map(before.map((ask) => [ask.id, ask]));
    const placeholders = before.filter(({ id }) => isLocalId(id));
    // Asked again, a refused one is another ask.
    const waiting = placeholders.filter(({ outbox }) => outbox !== 'refused');
    const standsFor = (ask: TeammateAsk) =>
      !result.has(ask.id) && waiting.some((placeholder) => sameAsk(placeholder, ask));
    const fresh = asks.filter((ask) => !standsFor(ask)).filter(({ id }) => order.take(`s:${id}`, ticket));
    if (isWhole) for (const ask of placeholders) if (isOrphan(ask)) result.delete(ask.id);
    for (const ask of fresh) putIn(result, ask, mergeSent(result.get(ask.id), ask));
    const real = before.flatMap(({ id }) => (isLocalId(id) ? [] : id));
    for (const id of gone(absences.sent, real, asks, isWhole)) result.delete(id);

    const sent = listOf(before, result, sortSent);
    // In the others nothing has changed.
    const read = new Set(fresh.map(({ id }) => id));
    const ofRead = (list: readonly TeammateAsk[]) => list.filter(({ id }) => read.has(id));
    const arrivals = isFirstLoad ? [] : newArrivals(ofRead(before), ofRead(sent));
    if (isWhole) isFirstLoad = false;
    patch((state) => ({
      sent,
      live: seenOnline(state, sent, state.people),
      ...(arrivals.length > 0 && {
        landed: {
          ...state.landed,
          ...Object.fromEntries(arrivals.map(({ targetId }) => [targetId, true as const])),
        },
      }),
      ...(isWhole && { loadedWorkspaceId: workspaceId }),
    }));
    onSent(sent);
  }

  function applyReceived(
    workspaceId: string,
    asks: readonly ReceivedAsk[],
    ticket: number,
    isWhole: boolean,
  ): void {
    const { workspaceId: shown, received: before } = store.get();
    if (workspaceId !== shown) return;
    const result = new Map(before.map((ask) => [ask.id, ask]));
    for (const ask of asks) {
      if (isHidden(ask) || !order.take(`r:${ask.id}`, ticket)) continue;
      putIn(result, ask, mergeReceived(result.get(ask.id), ask, { ordered: true }));
    }
    // An ask of another team was told of by an event, and isn't among this team's.
    const ofThisTeam = before.flatMap((ask) => (ask.workspaceId === workspaceId ? ask.id : []));
    for (const id of gone(absences.received, ofThisTeam, asks, isWhole)) result.delete(id);
    const received = listOf(before, result, sortReceived);
    patch({ received });
    onReceived(received);
  }

  function isHidden({ requester, createdAt }: ReceivedAsk): boolean {
    const until = hidden.get(requester.userId);
    return until !== undefined && !(Date.parse(createdAt) > until);
  }

  /** Fails as the host does. */
  async function readLists(workspaceId: string): Promise<void> {
    const ticket = order.ticket();
    await Promise.all([
      host.sent(workspaceId).then((asks) => applySent(workspaceId, asks, ticket, true)),
      host.received(workspaceId).then((asks) => applyReceived(workspaceId, asks, ticket, true)),
    ]);
  }

  async function loadLists(workspaceId: string): Promise<void> {
    await readLists(workspaceId).catch((error) =>
      log.warn('[teammate-live] lists not read', { code: errCode(error) }),
    );
  }

  async function refreshAsk(workspaceId: string, askId: string, box?: Box): Promise<void> {
    if (!host.askById) return loadLists(workspaceId);
    const { sent, received } = store.get();
    const inSent = sent.some(({ id }) => id === askId);
    const inReceived = received.some(({ id }) => id === askId);
    const boxes: Box[] = box
      ? [box]
      : inSent === inReceived
        ? ['sent', 'received']
        : [inSent ? 'sent' : 'received'];
    const ticket = order.ticket();
    await Promise.all(boxes.map((one) => readOne(workspaceId, askId, one, ticket)));
  }

  async function readOne(workspaceId: string, askId: string, box: Box, ticket: number): Promise<void> {
    let ask: TeammateAsk | ReceivedAsk | null;
    try {
      ask = await host.askById!(askId, box);
    } catch (error) {
      const { status } = Object(error) as { status?: unknown };
      log.warn('[teammate-live] ask read failed', { ask: askId.slice(0, 8), box, status });
      return;
    }
    if (store.get().workspaceId !== workspaceId) return;
    const key = `${box}:${askId}`;
    if (!ask) {
      const list = store.get()[box] as readonly { id: string }[];
      if (list.some(({ id }) => id === askId) && absences[box].missOne(key)) {
        patch({ [box]: list.filter(({ id }) => id !== askId) });
      }
      return;
    }
    absences[box].hit(key);
    if (box === 'received') applyReceived(workspaceId, [ask as ReceivedAsk], ticket, false);
    else if (!ask.workspaceId || ask.workspaceId === workspaceId) {
      applySent(workspaceId, [ask as TeammateAsk], ticket, false);
    }
  }

  return {
    applySent,
    applyReceived,
    readLists,
    loadLists,
    refreshAsk,

    /** An event has brought a computer's offer. False when its ask isn't here yet. */
    seal(askId: string, offer: SealedOffer): boolean {
      const { received } = store.get();
      if (!received.some(({ id }) => id === askId)) return false;
      order.stamp(`r:${askId}`);
      const next = received.map((ask) => (ask.id === askId ? sealIntoReceived(ask, offer) : ask));
      patch({ received: next });
      onReceived(next);
      return true;
    },

    hideAsksFrom(userId: string): void {
      hidden.set(userId, Date.now());
      patch(({ received }) => ({ received: received.filter((ask) => !isHidden(ask)) }));
    },
    /** They come back with the next read. */
    showAsksFrom: (userId: string): void => void hidden.delete(userId),

    /** Another space is shown: nothing that was read before counts. */
    startAnew(): void {
      order.reset();
      absences.sent.reset();
      absences.received.reset();
      isFirstLoad = true;
    },
  };
}

/** The newest first; those made in the same moment stay as they are. */
export function sortSent(asks: readonly TeammateAsk[]): TeammateAsk[] {
  return byTime(asks).reverse();
}

/** Who has waited longest comes first. */
function sortReceived(asks: readonly ReceivedAsk[]): ReceivedAsk[] {
  return byTime(asks);
}

function byTime<Ask extends { id: string; createdAt: string }>(asks: readonly Ask[]): Ask[] {
  return asks
    .map((ask) => ({ ask, at: Date.parse(ask.createdAt) || 0 }))
    .sort((a, b) => a.at - b.at || (a.ask.id < b.ask.id ? -1 : 1))
    .map(({ ask }) => ask);
}

function gone(
  absences: ModelCore['absences'][Box],
  shown: readonly string[],
  read: readonly { id: string }[],
  isWhole: boolean,
): string[] {
  if (isWhole) return absences.seen(shown, new Set(read.map(({ id }) => id)));
  for (const { id } of read) absences.hit(id);
  return [];
}

/** An ask in which nothing has changed stays the same object, so that its row isn't drawn again. */
function putIn<Ask extends { id: string }>(result: Map<string, Ask>, { id }: Ask, next: Ask): void {
  const shown = result.get(id);
  if (!shown || !sameValue(shown, next)) result.set(id, next);
}

/** In order; the same list where nothing has changed. Only a new ask has to find its place. */
function listOf<Ask extends { id: string }>(
  before: Ask[],
  result: ReadonlyMap<string, Ask>,
  sort: (asks: Ask[]) => Ask[],
): Ask[] {
  const after = [...result.values()];
  if (after.length !== before.length || after.some(({ id }, at) => id !== before[at]!.id)) return sort(after);
  return after.every((ask, at) => ask === before[at]) ? before : after;
}

const log = createLogger('teammate');
