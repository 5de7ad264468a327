// The mails that the service sends by itself, and the campaign for those who have gone.
import type { SheetWindow } from './window.ts';

/** The campaign "Meet the new Vyr Mode". */
export const WINBACK = 'winback_vyr_mode';
/** Mails a day. */
export const PACE_LIMITS = { least: 1, most: 10_000 };

export interface CampaignState {
  sending: boolean;
  perDay: number;
  startedAt: string | null;
  lastSentAt: string | null;
  funnel: Record<'audience' | 'sent' | 'opened' | 'clicked' | 'returned', number>;
}

export interface LifecycleStats {
  window: SheetWindow;
  /** Those that were sent most come first. */
  mails: {
    key: string;
    sent: number;
    opened: number;
    clicked: number;
    returned: number;
    lastAt: string;
  }[];
  unsubscribed: number;
  /** Who came back, by however many mails. */
  peopleBack: number;
}
