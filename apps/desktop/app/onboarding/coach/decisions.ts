// Whether a person is shown the way: the tour of a newcomer, the hint that a page can be changed, and the one that it can be
// published. Each once, and never while it isn't known whether they have seen it.
import { COACH_IDS, type CoachKey } from './coach-ids.ts';

export type Seen = boolean | 'unknown';

export interface SeenFacts {
  deviceSeen: readonly CoachKey[];
  hasCompletedGeneration: boolean;
  hasPublished: boolean;
  /** They have been through an earlier tour, or have seen an earlier hint. */
  legacyTourDone: boolean;
  legacyEditHintSeen: boolean;
  /** Missing while the account is on its way. */
  seenAnnouncements?: readonly string[];
}

export function coachSeen(key: CoachKey, facts: SeenFacts): Seen {
  if (facts.deviceSeen.includes(key)) return true;
  if (key === 'tour' && facts.hasCompletedGeneration) return true;
  if (key === 'publish' && facts.hasPublished) return true;
  if (facts.legacyTourDone && (key === 'tour' || key === 'publish')) return true;
  if (facts.legacyEditHintSeen && (key === 'edit' || key === 'publish')) return true;
  return Array.isArray(facts.seenAnnouncements) ? facts.seenAnnouncements.includes(COACH_IDS[key]) : 'unknown';
}

export interface TourFacts {
  signedIn: boolean;
  isGuest: boolean;
  seen: Seen;
  deviceAllows: boolean;
  /** Whoever has just signed up has had enough of being shown things. */
  createdThisSession: boolean;
  inEditor: boolean;
  blocked: boolean;
}

export function tourDecision(facts: TourFacts): 'never' | 'wait' | 'show' {
  const { signedIn, isGuest, seen, deviceAllows, createdThisSession } = facts;
  if (!signedIn || isGuest || seen === true || !deviceAllows || createdThisSession) return 'never';
  return seen === 'unknown' || facts.inEditor || facts.blocked ? 'wait' : 'show';
}

export const PUBLISH_AFTER_EDIT_MS = 45_000;
export const PUBLISH_AFTER_IDLE_MS = 4 * 60_000;

export interface EditorFacts {
  editablePageOpen: boolean;
  busy: boolean;
  makeItYoursOpen: boolean;
  seenEdit: Seen;
  seenPublish: Seen;
  canPublish: boolean;
  /** Null where nothing was edited in this visit. */
  sinceFirstEditMs: number | null;
  sinceLastEditMs: number | null;
  openForMs: number;
}

export function nextEditorCoach(facts: EditorFacts): 'edit' | 'publish' | null {
  const { seenEdit, seenPublish, sinceFirstEditMs, sinceLastEditMs, openForMs } = facts;
  if (!facts.editablePageOpen || facts.busy || facts.makeItYoursOpen) return null;
  if (seenEdit === 'unknown' || seenPublish === 'unknown') return null;
  if (!seenEdit) return 'edit';
  if (seenPublish || !facts.canPublish) return null;
  const isQuiet =
    sinceFirstEditMs === null
      ? openForMs >= PUBLISH_AFTER_IDLE_MS
      : (sinceLastEditMs ?? 0) >= PUBLISH_AFTER_EDIT_MS;
  return isQuiet ? 'publish' : null;
}
