// Under an ask stands a line for each asked side from which something may still come.

import type { LiveAskState } from '#shared/teammate/lifecycle/live-state.ts';
import { isLocalId } from '#shared/teammate/lifecycle/local-id.ts';
import type { TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { TeammateState } from '../../model/model-state.ts';
import type { StatusRow } from '../view-model/status-key.ts';
import { type Reach, reachOf } from './reach.ts';

export interface AskedRow extends StatusRow {
  ownerId: string | null;
  ownerName: string;
  /** While a file travels. */
  target: TeammateTarget | null;
}

export function statusRows(
  ask: TeammateAsk,
  state: Pick<TeammateState, 'people' | 'myDevices' | 'arriving'>,
  live: LiveAskState['state'],
): AskedRow[] {
  if (ask.status !== 'OPEN' || ask.origin === 'gift' || isLocalId(ask.id)) return [];
  const { scope, targets } = ask;
  const coming = targets.filter(({ id, status }) => status === 'arriving' || state.arriving[id]);
  const rowOf = (target: TeammateTarget): AskedRow => {
    const { id: targetId, ownerId, ownerName } = target;
    const isComing = coming.includes(target);
    const reach = reachOf(scope === 'self' ? 'self' : ownerId, state);
    const stage = isComing ? 'arriving' : stageOf(target.status, target.delivered, reach, live);
    return { stage, targetId, ownerId, ownerName, percent: isComing ? percentOf(target) : null, target };
  };
  if (scope !== 'team') return targets.filter(({ status }) => status !== 'sent').map(rowOf);
  // A whole team is told of in one line, and whoever sends in one of their own.
  const open = targets.filter(({ status }) => status === 'waiting');
  const delivered = targets.some((target) => target.delivered);
  const team: AskedRow = {
    stage: targets.some(({ status }) => status === 'sent')
      ? 'more'
      : stageOf('waiting', delivered, reachOf(null, state), live),
    targetId: null,
    ownerId: null,
    ownerName: '',
    percent: null,
    target: null,
  };
  return [...(open.length || !targets.length ? [team] : []), ...coming.map(rowOf)];
}

/** Rounded down, and never 100 before it is here. */
export function percentOf({ transfer }: TeammateTarget): number | null {
  if (!transfer?.bytesTotal) return null;
  return Math.min(99, Math.floor((transfer.bytesDone * 100) / transfer.bytesTotal));
}

/** Says no more than is known: that somebody looks only once their computer has the ask. */
function stageOf(
  status: TeammateTarget['status'],
  delivered: boolean,
  { online, noApp, byHand }: Reach,
  live: LiveAskState['state'],
): string {
  if (status === 'declined' || status === 'expired' || status === 'cancelled') return status;
  if (noApp) return 'noapp';
  if (byHand) return 'byhand';
  if (!delivered) return online === false ? 'off' : 'waiting';
  return live === 'online' ? 'searching' : 'looked';
}
