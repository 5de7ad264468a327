// How far an ask has come, for each person who was asked and on the whole.
import type { TeammateAsk, TeammateTarget } from '../records/asks.ts';

export type TargetStage = 'sent' | 'delivered' | 'arrived' | 'declined' | 'expired' | 'cancelled';

export interface AskCardView {
  stage: TargetStage;
  /** The one person who was asked; null where there are more, or none. */
  who: { userId: string; name: string; avatarUrl: string | null } | null;
  arrived: TeammateTarget[];
  /** From 0, sent, to 2, arrived; -1 for what is closed. */
  step: -1 | 0 | 1 | 2;
  open: boolean;
}

/** What was sent has arrived for good, also after the service has dropped the file. */
export function targetStage({ status, delivered }: TeammateTarget): TargetStage {
  switch (status) {
    case 'sent':
      return 'arrived';
    case 'declined':
    case 'expired':
    case 'cancelled':
      return status;
    default:
      return delivered ? 'delivered' : 'sent';
  }
}

export function askCardView(ask: TeammateAsk): AskCardView {
  const stages = ask.targets.map(targetStage);
  const stage = cardStage(ask.status, stages);
  const step = stage === 'arrived' ? 2 : stage === 'delivered' ? 1 : stage === 'sent' ? 0 : -1;
  const [target, ...others] = ask.targets;
  return {
    stage,
    who:
      target && !others.length
        ? { userId: target.ownerId, name: target.ownerName, avatarUrl: target.ownerAvatarUrl }
        : null,
    arrived: ask.targets.filter((_, index) => stages[index] === 'arrived'),
    step,
    open: step === 0 || step === 1,
  };
}

function cardStage(status: TeammateAsk['status'], stages: readonly TargetStage[]): TargetStage {
  const all = (...closed: TargetStage[]) =>
    stages.length > 0 && stages.every((stage) => closed.includes(stage));
  if (status === 'CANCELLED') return 'cancelled';
  if (stages.includes('arrived')) return 'arrived';
  if (status === 'EXPIRED') return 'expired';
  if (all('declined')) return 'declined';
  if (stages.includes('delivered')) return 'delivered';
  if (all('declined', 'expired', 'cancelled')) return stages.includes('declined') ? 'declined' : 'expired';
  return status === 'DECLINED' ? 'declined' : 'sent';
}

/** The targets whose file has come since. */
export function newArrivals(
  before: readonly TeammateAsk[],
  after: readonly TeammateAsk[],
): { askId: string; targetId: string }[] {
  const had = new Set(before.flatMap(withDelivery).map(({ targetId }) => targetId));
  return after.flatMap(withDelivery).filter(({ targetId }) => !had.has(targetId));
}

function withDelivery({ id: askId, targets }: TeammateAsk) {
  return targets.filter(({ delivery }) => delivery).map(({ id: targetId }) => ({ askId, targetId }));
}
