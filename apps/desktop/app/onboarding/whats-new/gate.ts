// Whether a person is told what is new: never, not yet, or now.
import { isAnnouncementId } from '#shared/service/account.ts';
import { isNewAccount } from '../tips/facts.ts';

/**
 * The gate takes the time and all state from here, so the caller has to gather fresh facts for
 * each question.
 */
export interface GateFacts {
  announcementId: string;
  /** A script drives the browser. */
  automated: boolean;
  /** `seenAnnouncements` is missing while the account is on its way. */
  user: {
    id: string;
    isGuest?: boolean;
    seenAnnouncements?: readonly string[];
    createdAt?: string | null;
  } | null;
  /** It is known what there is here. */
  flagsKnown?: boolean;
  /** On this device. */
  locallySeen: boolean;
  shownThisSession: boolean;
  tourRanThisSession: boolean;
  tipShownThisSession: boolean;
  introRanThisSession: boolean;
  signedInThisSession: boolean;
  now: number;
  tourPending: boolean;
  introPending: boolean;
  busy: boolean;
  visible: boolean;
}

/**
 * With `reason` declared as undefined on `show`, callers can read it without checking the verdict
 * first.
 */
export type GateAnswer =
  { verdict: 'show'; reason?: undefined } | { verdict: 'never' | 'wait'; reason: GateReason };

export type GateReason =
  | ('bad-id' | 'automated' | 'no-user' | 'guest' | 'seen' | 'new-account')
  | ('shown-this-session' | 'tour-ran' | 'tip-ran' | 'intro-ran')
  | ('loading-flags' | 'loading-profile' | 'tour-pending' | 'intro-pending' | 'busy' | 'hidden');

/**
 * The first check that applies decides, so their order is part of the answer. `never` is for what
 * waiting won't change in this session, `wait` for what may still pass.
 */
export function whatsNewGate(facts: GateFacts): GateAnswer {
  const { announcementId, user } = facts;
  const never = (reason: GateReason): GateAnswer => ({ verdict: 'never', reason });
  const wait = (reason: GateReason): GateAnswer => ({ verdict: 'wait', reason });
  if (!isAnnouncementId(announcementId)) return never('bad-id');
  if (facts.automated) return never('automated');
  if (!user) return never('no-user');
  if (user.isGuest) return never('guest');
  // Only an explicit false waits; a missing `flagsKnown` counts as known.
  if (facts.flagsKnown === false) return wait('loading-flags');
  // This comes before the look at the profile, so what this device remembers settles it even while
  // the account's own list is still loading.
  if (facts.locallySeen) return never('seen');
  // A missing list must not pass for an empty one, or somebody who has seen the news would be told
  // again.
  if (!Array.isArray(user.seenAnnouncements)) return wait('loading-profile');
  if (user.seenAnnouncements.includes(announcementId)) return never('seen');
  if (facts.shownThisSession) return never('shown-this-session');
  if (facts.tourRanThisSession) return never('tour-ran');
  if (facts.tipShownThisSession) return never('tip-ran');
  if (facts.introRanThisSession) return never('intro-ran');
  // Both must hold: a new account that was already signed in when the session began goes on to the
  // checks below.
  if (facts.signedInThisSession && isNewAccount(user.createdAt, facts.now)) return never('new-account');
  // From here on nothing rules the news out any more; it is only put off.
  if (facts.tourPending) return wait('tour-pending');
  if (facts.introPending) return wait('intro-pending');
  if (facts.busy) return wait('busy');
  return facts.visible ? { verdict: 'show' } : wait('hidden');
}
