// What tickets are called on the screen.
import type { TicketState } from '#shared/service/admin/tickets.ts';
import type { Tone } from '../kit/tones.ts';

/**
 * Gives tickets their labels and tones. Kinds are keyed by any string, so callers fall back to the
 * raw kind where a name is missing; the tables of states must have an entry for each
 * `TicketState`, or they don't compile.
 */
export const KIND_NAMES: Readonly<Record<string, string>> = {
  BUG: 'Bug',
  SUPPORT: 'Support',
  PAGE_REPORT: 'Reported page',
  COMMENT_REPORT: 'Reported comment',
  AI_OUTPUT_REPORT: 'Reported answer of Vyr',
  MODERATION_FLAG: 'Found by the service',
};

export const STATE_NAMES: Readonly<Record<TicketState, string>> = {
  OPEN: 'Open',
  IN_PROGRESS: 'In progress',
  DONE: 'Done',
  DISMISSED: 'Dismissed',
};

export const STATE_TONES: Readonly<Record<TicketState, Tone>> = {
  OPEN: 'warn',
  IN_PROGRESS: 'info',
  DONE: 'good',
  DISMISSED: 'muted',
};

export const PRODUCT_NAMES = { lumivex: 'Lumivex', tiravel: 'Tiravel' } as const;
