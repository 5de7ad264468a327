// The mails that the service sends by itself, and the campaign for those who have gone.
import type { SheetWindow } from './window.ts';

export interface CampaignState {
  sending: boolean;
  perDay: number;
  startedAt: string | null;
  lastSentAt: string | null;
  funnel: Record<'audience' | 'sent' | 'opened' | 'clicked' | 'returned', number>;
}

export interface LifecycleStats {
  window: SheetWindow;
  mails: {
    key: string;
    sent: number;
    openRate: number | null;
    clickRate: number | null;
    lastAt: string | null;
  }[];
  unsubscribed: number;
}
