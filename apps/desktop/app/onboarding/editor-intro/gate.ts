// Whether the intro may open now. What never changes by waiting comes first: a "never" doesn't depend on the moment.
import type { CurrentUser } from '../../core/session/session.ts';
import { availableFeatures, type IntroAbilities, type IntroCard, introCards } from './cards.ts';
import type { IntroKind } from './features.ts';

/** So long has the editor been calm before the intro opens. */
export const INTRO_SETTLE_MS = 3000;
/** Suggestions of which nothing is known by then count as missing. */
const KNOWN_AFTER_MS = 8000;

export interface IntroGateInput {
  automated: boolean;
  user: Pick<CurrentUser, 'seenAnnouncements'> | null;
  /** Null while no editor is on screen. */
  kind: IntroKind | null;
  abilities: IntroAbilities;
  /** What this device knows of, and the account may not yet. */
  locallySeen: readonly string[];
  introducedThisVisit: readonly IntroKind[];
  busy: boolean;
  coachUp: boolean;
  visible: boolean;
  calmForMs: number;
}

export type IntroGateAnswer =
  | { verdict: 'never'; reason: 'automated' | 'no-user' | 'seen' | 'this-visit' }
  | {
      verdict: 'wait';
      reason: 'no-editor' | 'loading-profile' | 'loading-abilities' | 'busy' | 'coach' | 'hidden' | 'settling';
    }
  | { verdict: 'show'; cards: IntroCard[] };

export function editorIntroGate(now: IntroGateInput): IntroGateAnswer {
  const { user, kind, abilities } = now;
  if (now.automated) return { verdict: 'never', reason: 'automated' };
  if (!user) return { verdict: 'never', reason: 'no-user' };
  if (!kind) return { verdict: 'wait', reason: 'no-editor' };
  if (!Array.isArray(user.seenAnnouncements)) return { verdict: 'wait', reason: 'loading-profile' };
  const features = availableFeatures(abilities);
  if (!features) return { verdict: 'wait', reason: 'loading-abilities' };
  const cards = introCards(kind, features, [...user.seenAnnouncements, ...now.locallySeen], abilities);
  if (cards.length === 0) return { verdict: 'never', reason: 'seen' };
  if (now.introducedThisVisit.includes(kind)) return { verdict: 'never', reason: 'this-visit' };
  if (now.busy) return { verdict: 'wait', reason: 'busy' };
  if (now.coachUp) return { verdict: 'wait', reason: 'coach' };
  if (!now.visible) return { verdict: 'wait', reason: 'hidden' };
  if (now.calmForMs < INTRO_SETTLE_MS) return { verdict: 'wait', reason: 'settling' };
  return { verdict: 'show', cards };
}

/** An ability that nobody has told of for so long isn't there. */
export function settled(ability: boolean | null, openForMs: number): boolean | null {
  return ability ?? (openForMs >= KNOWN_AFTER_MS ? false : null);
}
