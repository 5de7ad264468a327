// Whether anything may still come up by itself for a person: whoever has seen it all needs none of its code.
import type { CurrentUser } from '../core/session/session.ts';
import { COACH_IDS, type CoachKey } from './coach/coach-ids.ts';
import { isCoachSeen } from './coach/seen.ts';
import { INTRO_FEATURES, introId } from './editor-intro/features.ts';
import { readMirror } from './editor-intro/visit.ts';
import { ANNOUNCEMENTS } from './whats-new/announcements.ts';
import { seenNewsOf } from './whats-new/news-seen.ts';

export function hasMomentsLeft(user: CurrentUser): boolean {
  const seen = new Set([...seenNewsOf(user), ...readMirror(user.id)]);
  const ids = [...ANNOUNCEMENTS.map(({ id }) => id), ...INTRO_FEATURES.map(introId)];
  const hints = Object.keys(COACH_IDS) as CoachKey[];
  return ids.some((id) => !seen.has(id)) || hints.some((key) => isCoachSeen(user, key) !== true);
}
