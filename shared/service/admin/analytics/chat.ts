// How people chat with Vyr, whether they come back, and what it costs.
import type { Measured, SheetWindow } from './window.ts';

export interface ChatStats {
  window: SheetWindow;
  feature: { enabled: boolean };
  headline: {
    current: { chatters: number; turns: number; costUsd: number };
    previous: { chatters: number };
    backToChat7: Measured;
    projectedMonthUsd?: number;
    chatters: { last7d: number };
    stickiness: number | null;
  };
  returns: Record<'chat' | 'nonChat', Record<'d1' | 'd7' | 'd30', Measured>>;
  usage: Record<'turns' | 'answers' | 'failed' | 'withPage' | 'withFile' | 'withPicture', number> & {
    funnel: Record<'chatted' | 'gotSomething' | 'opened' | 'saved', number>;
  };
  uses: {
    intents: { key: string; turns: number; users: number; mainPeople: number; mainReturning: number }[];
    weekly: { week: string; intents: Record<string, number> }[];
    /** What people came for the first time. */
    firstUses: (Measured & { key: string; people: number })[];
    /** Where they chat, and with what in hand. */
    surfaces: ShareRow[];
    attachments: ShareRow[];
  };
  daily: { day: string; chatters: number; turns: number }[];
  /** 48, the one that runs now last. */
  hourly: { hour: string; turns: number; costUsd: number; chatters: number }[];
  byCountry: { country: string; chatters: number; turns: number; kept: number; costUsd: number }[];
  activation?: { eligible: number; chatted: number };
  createFlow?: { runs: number; completed: number };
  burn: { costUsd: number };
}

export interface ShareRow {
  key: string;
  turns: number;
  users: number;
}
