// For whom a file is that other apps have shared to this one.
import { isUndecided, type ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { time } from '../../thread/view-model/waiting.ts';
import { personHandle } from '../native/person-handle.ts';
import { briefly, log } from '../native/phone-log.ts';

/** The newest ask of the person that still waits for an answer, in any team. */
export async function findWaitingFrom(
  host: Pick<TeammateHost, 'workspaces' | 'received'>,
  handle: string,
): Promise<ReceivedAsk | null> {
  try {
    const spaces = await host.workspaces();
    const boxes = await Promise.all(spaces.map(({ id }) => host.received(id).catch(() => [])));
    const waiting = boxes.flat().filter(({ target }) => isUndecided(target));
    waiting.sort((a, b) => time(b.createdAt) - time(a.createdAt));
    for (const ask of waiting) if ((await personHandle(ask.requester.userId)) === handle) return ask;
    return null;
  } catch (error) {
    log.warn('outbox lookup failed', { message: briefly(error, 40) });
    return null;
  }
}
