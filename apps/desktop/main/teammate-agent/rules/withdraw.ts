// What a rule has sent can be taken back as long as nobody has fetched it.
import type { AgentCore } from '../agent-core.ts';
import { ServiceRefusal } from '../service-line.ts';
import type { JournalEntry } from './ask-journal.ts';

/** False when it is there already. */
export async function withdrawSent(core: AgentCore, { askId, deliveryIds }: JournalEntry): Promise<boolean> {
  const { service, device } = core;
  if (!service) return false;
  const query = { box: 'received', deviceId: device.id } as const;
  const { ask } = await service.ask('GET /teammate/asks/:ask', { ask: askId }, { query });
  const underWay = 'target' in ask ? ask.target.transfer?.deliveryId : undefined;
  const deliveries = new Set([...(deliveryIds ?? []), ...(underWay ? [underWay] : [])]);
  const body = { deviceId: device.id, action: 'cancel' } as const;
  let isBack = deliveries.size > 0;
  for (const delivery of deliveries) {
    try {
      await service.ask('POST /teammate/deliveries/:delivery/hold', { delivery }, { body });
    } catch (error) {
      // It was stopped before, or somebody has fetched it.
      if (!(error instanceof ServiceRefusal)) throw error;
      if (error.status !== 410) isBack = false;
    }
  }
  return isBack;
}

const MOST_ASKED = 20;

/** Asks the service which of them are there by now. */
export async function noteFetched(core: AgentCore, entries: readonly JournalEntry[]): Promise<void> {
  const { service, device, rules } = core;
  const open = entries.filter(({ state, downloaded }) => state === 'sent' && !downloaded);
  for (const { targetId, deliveryIds = [] } of open.slice(0, MOST_ASKED)) {
    for (const delivery of deliveryIds) {
      const query = { deviceId: device.id };
      const isThere = await service!
        .ask('GET /teammate/deliveries/:delivery/parts', { delivery }, { query })
        .then(
          ({ fetched }) => fetched,
          // It was kept for them until it was too old.
          (error) => error instanceof ServiceRefusal && error.status === 404,
        );
      if (isThere) await rules.journal.change(targetId, { downloaded: true });
    }
  }
}
