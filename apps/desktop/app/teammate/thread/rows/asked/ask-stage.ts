// How far an ask has come, in one word for styles and tests.
import { targetStage } from '#shared/teammate/lifecycle/stages.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';

export type AskStage = 'cancelled' | 'arrived' | 'expired' | 'declined' | 'delivered' | 'sent';

export function askStageAttr({ status, targets }: Pick<TeammateAsk, 'status' | 'targets'>): AskStage {
  const stages = targets.map(targetStage);
  // False for an ask without targets. every() alone would hold for an empty list, and a fresh open
  // ask would read 'expired' instead of 'sent'.
  const all = (...wanted: AskStage[]): boolean =>
    stages.length > 0 && stages.every((stage) => wanted.includes(stage));
  if (status === 'CANCELLED') return 'cancelled';
  if (stages.includes('arrived')) return 'arrived';
  if (status === 'EXPIRED' || all('expired')) return 'expired';
  // Declined, expired and cancelled sides together give 'declined'. Only cancelled ones give
  // 'expired', since 'cancelled' is kept for the ask's own status.
  if (all('declined', 'expired', 'cancelled')) return stages.includes('declined') ? 'declined' : 'expired';
  return stages.includes('delivered') ? 'delivered' : 'sent';
}
