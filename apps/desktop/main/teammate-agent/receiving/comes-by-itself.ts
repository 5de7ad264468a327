// What was asked for at this computer comes here by itself, also what came or began to come while it was off.
import { errCode } from '#shared/crypto/err-code.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { DeliveryState } from '#shared/teammate/routes.ts';
import type { AgentCore } from '../agent-core.ts';
import { persistently } from '../persistently.ts';
import type { askedHere } from './asked-here.ts';
import type { KeptFile } from './into-downloads.ts';
import type { ReceivedFiles } from './received-files.ts';

const DISK_IS_FULL: ReadonlySet<string> = new Set(['ENOSPC', 'EDQUOT']);

interface Receiving {
  files: ReceivedFiles;
  asks: Awaited<ReturnType<typeof askedHere>>;
  stateOf(delivery: string): Promise<DeliveryState>;
  receive(delivery: string, state: DeliveryState): Promise<KeptFile>;
  /** The person wants it among the downloads. */
  keepHere(delivery: string): Promise<void>;
}

export interface ComesByItself {
  start(): void;
  /** Somebody's rule may have been faster than the ask was noted. */
  cameFor(askId: string): Promise<void>;
  /** Also a person who is busy elsewhere wants to know that what they have asked for is here. */
  tellWhose(state: DeliveryState): Promise<void>;
}

export function comesByItself(
  core: AgentCore,
  { files, asks, stateOf, receive, keepHere }: Receiving,
): ComesByItself {
  const { service, ended, log } = core;
  /** How much of a file has come is told again and again. While it comes, it is seen to once. */
  const begun = new Set<string>();

  /** It stays with the service until the person wants it. */
  async function tellOfGift(askId: string): Promise<void> {
    const { origin, from } = await sentAsk(askId);
    if (origin !== 'gift' || ended.aborted) return;
    core.tellHost({ type: 'received', file: { askId }, who: from?.displayName ?? null });
  }

  /** Nothing of one that can't be read now. */
  async function sentAsk(ask: string): Promise<Partial<TeammateAsk>> {
    const look = service!.ask('GET /teammate/asks/:ask', { ask }, { query: { box: 'sent' } });
    return Object((await look.catch(() => null))?.ask);
  }

  async function receiveIfAskedHere(delivery: string): Promise<void> {
    let needBytes = files.find(delivery)?.sizeBytes;
    try {
      const known = files.find(delivery);
      if (!known) {
        const state = await stateOf(delivery);
        needBytes = state.sizeBytes;
        if (asks.has(state)) await receive(delivery, state);
      } else if (known.isHeld && asks.has({ askId: known.askId, ownerId: known.from }))
        await keepHere(delivery);
    } catch (error) {
      if (ended.aborted) return;
      const code = errCode(error);
      log.warn('[teammate-receive] not received', { delivery: delivery.slice(0, 8), code });
      if (DISK_IS_FULL.has(code))
        core.tellHost({ type: 'receive-problem', reason: 'no-room', needBytes, deliveryId: delivery });
    }
  }

  async function missed(): Promise<void> {
    const look = () => service!.ask('GET /teammate/asks', {}, { query: { box: 'sent' } });
    for (const ask of (await persistently(look, ended)).asks) receiveFor(ask);
  }

  function receiveFor(ask: TeammateAsk | ReceivedAsk): void {
    if (!('targets' in ask)) return;
    for (const { delivery, transfer, deliveryIds } of ask.targets) {
      for (const id of deliveryIds ?? [delivery?.id ?? transfer?.deliveryId]) {
        if (id) void receiveIfAskedHere(id);
      }
    }
  }

  return {
    start() {
      service?.on((event) => {
        if (event.type === 'resync') void missed().catch(() => {});
        if (event.type !== 'update') return;
        const { askId, status, deliveryId } = event.data;
        if (status === 'sent' && isId(askId)) void tellOfGift(askId);
        if (typeof deliveryId !== 'string') return;
        const isNew = status === 'arriving' && !begun.has(deliveryId);
        if (isNew) begun.add(deliveryId);
        if (isNew || status === 'sent') void receiveIfAskedHere(deliveryId);
      });
    },
    async cameFor(askId) {
      const look = () => service!.ask('GET /teammate/asks/:ask', { ask: askId }, { query: { box: 'sent' } });
      receiveFor((await persistently(look, ended)).ask);
    },
    async tellWhose({ askId, targetId }) {
      const { targets = [] } = await sentAsk(askId);
      const who = targets.find(({ id }) => id === targetId)?.ownerName ?? null;
      if (!ended.aborted) core.tellHost({ type: 'received', file: { askId }, who });
    },
  };
}
