// Whoever uses a feature needs no tip about it any more.
import type { FeatureUsed } from '../../core/engagement/feature-used.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { isCoachSeen, markSeen } from '../coach/seen.ts';
import { TIPS, type TipDef, type TipPlace } from './catalogue.ts';
import { leaveTip, shownTip, wasShown } from './shown-tip.ts';
import { reportTip, type TipVariant } from './tip-event.ts';
import { noteUsed } from './used-features.ts';

/**
 * Reacts to the news that somebody used a feature: the use is noted, the coaches of the tips about
 * that feature are marked as seen, and the tip on screen closes if it is about it. The report is
 * made from the seen state as it was before, so reporting has to come ahead of marking.
 */
const log = createLogger('tips');

export interface UsedHere {
  user: CurrentUser | null;
  /** Where they have used it. */
  place: TipPlace | null;
  variant: TipVariant;
}

export function hearUsed(
  { feature, seenOnly }: Partial<FeatureUsed>,
  { user, place, variant }: UsedHere,
): void {
  if (!feature) return;
  const about = Object.values(TIPS).filter(({ usedBy }) => usedBy.includes(feature));
  // Done before the return below, so uses by guests and by nobody signed in are noted too.
  if (!seenOnly) noteUsed(feature, user?.id);
  if (!user || user.isGuest) return;
  for (const def of about) {
    if (!seenOnly) reportUse(def, { user, place, variant });
    if (isCoachSeen(user, def.coach) !== true) markSeen(user, def.coach);
  }
  const shown = shownTip.get();
  if (shown && !shown.isPreview && shown.def.usedBy.includes(feature)) leaveTip('left', 'work');
  log.debug('[tips] feature used', { feature });
}

function reportUse(def: TipDef, { user, place, variant }: UsedHere): void {
  const { key, coach } = def;
  const isFirst = isCoachSeen(user, coach) === false;
  // A tip that was shown gives 'used_after'. Otherwise only a seen state known to be false gives
  // 'used_first'; true or unknown reports nothing.
  const action = wasShown(key) ? 'used_after' : isFirst && 'used_first';
  if (action) reportTip({ action, tip: key, place: place ?? 'home', variant });
}
