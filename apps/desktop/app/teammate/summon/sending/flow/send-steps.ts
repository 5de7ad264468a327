// The steps from a sentence to a file that goes.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { ShareRoad } from '#shared/shell/summon-bridge.ts';
import type { SendPlan } from '../../sentence/compile.ts';
import type { ShownMine } from '../../session/settle-answer.ts';
import type { ResolvedRecipient } from './resolve-recipient.ts';

/** "tiravel": sealed, to their devices. */
export type SendRoad = 'tiravel' | 'messages' | 'mail' | 'airdrop' | 'more';

export type SendStep =
  | { step: 'results' }
  /** Several people bear the name. */
  | { step: 'which'; name: string; options: ResolvedRecipient[] }
  | { step: 'none'; name: string }
  | SendCardStep;

export interface SendCardStep {
  step: 'card';
  to: ResolvedRecipient;
  road: SendRoad;
  /** What can be sent. */
  rows: readonly FindRow[];
  /** The refs of what will be sent. */
  picked: readonly string[];
  /** The person has been told that a file may be private. */
  isWarned: boolean;
  /** It came by itself, some time after the press. */
  isLate: boolean;
}

export const RESULTS: SendStep = { step: 'results' };

const MOST_ROWS = 12;

/** One file goes, or the set that was asked for; others that fit lie beside it, and go only when they are ticked. */
export function filesToSend(
  { all, rows, glance }: Pick<ShownMine, 'all' | 'rows' | 'glance'>,
  /** The refs that the person has picked, or gone to. */
  chosen: readonly string[],
): Pick<SendCardStep, 'rows' | 'picked'> {
  const own = rows.filter(({ ref }) => chosen.includes(ref));
  const wanted = glance?.cardinality === 'several' ? glance.likely : 1;
  const picked = own.length > 0 ? own : all.slice(0, Math.max(1, wanted));
  const others = rows.filter((row) => !picked.includes(row));
  return {
    rows: [...picked, ...others.slice(0, Math.max(0, MOST_ROWS - picked.length))],
    picked: picked.map(({ ref }) => ref),
  };
}

/** Teammates get it sealed unless another way is named that this system has; for others there is only the system. */
export function roadFor(
  via: SendPlan['via'],
  who: ResolvedRecipient,
  /** The system's ways. */
  services: readonly ShareRoad[],
): SendRoad {
  const named = via === 'share' ? 'more' : via;
  if (named !== null && named !== 'tiravel' && services.includes(named)) return named;
  return who.kind === 'teammate' ? 'tiravel' : 'mail';
}

/** It has to be looked at before it goes. */
export function mayBePrivate({ sensitive, partial }: Pick<FindRow, 'sensitive' | 'partial'>): boolean {
  return Boolean(sensitive?.length || partial);
}
