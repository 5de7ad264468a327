// Most files that people ask for were made before today. Tickets and bookings are for a day to come: "concert tickets for
// Friday".

import { foldText } from '#shared/text/fold.ts';
import type { TimeContext } from '../records/time-reading.ts';

const set = (words: string): ReadonlySet<string> => new Set(words.split(' ').map(foldText));

const AHEAD = set(
  'ticket tickets reservation reservations booking appointment itinerary invitation boarding vé entradas billete billetes billet billets Ticket Fahrkarte Karten biglietto biglietti bilhete ingressos kaartjes bilet билет билеты チケット 票 티켓',
);
const BEHIND = set(
  'from last past previous old since before after expenses receipt receipts cũ trước của hôm qua',
);

/** Whether an ask is for something that hasn't happened yet. */
export function liesAhead({ t }: Pick<TimeContext, 't'>): boolean {
  return t.some(({ f }) => AHEAD.has(f)) && !t.some(({ f }) => BEHIND.has(f));
}
