// What lies in no folder any more for which they can ask is offered for their ask no longer; what was offered before is found
// again once its folder is open again.
import { setTimeout } from 'node:timers/promises';
import { isUndecided, type ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { AgentCore } from '../agent-core.ts';
import type { AsksLine } from './asks-line.ts';
import type { ChosenSending } from './chosen-sending.ts';
import type { Turns } from './in-turn.ts';
import type { OfferedLists } from './offered-lists.ts';
import type { Offering } from './offering.ts';

/** Between two looks at whether a folder is read. */
const READING_MS = 500;

export interface FollowedFoldersOptions
  extends Pick<AsksLine, 'readAll'>,
    Pick<Turns, 'inTurn'>,
    Pick<Offering, 'offer' | 'isOutdated'>,
    Pick<ChosenSending, 'keepBackClosed'> {
  lists: OfferedLists;
}

/** Answers what is to be called whenever folders have changed. */
export function followedFolders(
  core: AgentCore,
  { lists, readAll, inTurn, offer, isOutdated, keepBackClosed }: FollowedFoldersOptions,
): () => Promise<void> {
  const { service, ended } = core;

  return async () => {
    if (!service?.connected) return;
    const all = await readAll();
    const asks = all.filter(({ target }) => isUndecided(target));
    const decided = all.filter(({ target }) => target.status === 'APPROVED');
    await Promise.all([...asks.map(followFoldersFor), ...decided.map(keepBackFor)]);
  };

  async function keepBackFor(ask: ReceivedAsk): Promise<void> {
    await inTurn(ask.id, async () => {
      const list = await lists.find(ask.target.id);
      if (list) await keepBackClosed(ask, list);
    });
  }

  async function followFoldersFor(ask: ReceivedAsk): Promise<void> {
    const list = await lists.find(ask.target.id);
    if (!list || !isOutdated(ask, list)) return;
    const isReading = () => core.folders.list().some(({ indexing }) => indexing);
    while (!list.value.offer?.candidates.length && isReading())
      await setTimeout(READING_MS, undefined, { signal: ended });
    await inTurn(ask.id, async () => {
      if (isOutdated(ask, list)) await offer(ask, list, list.value.words ?? '');
    });
  }
}
