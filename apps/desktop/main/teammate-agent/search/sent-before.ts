// "What did I send Ben last week": which of the sent files that is about.
import { matchPrints, readSentAsk, type SentPrint } from '#shared/asks/results/sent-asks.ts';

export interface SentBefore extends SentPrint {
  id: string;
  toName: string;
}

const MOST = 60;

/** The ids, the best first. Null for a text that isn't about anything sent. */
export function sentBefore(text: string, sent: readonly SentBefore[], now: number): string[] | null {
  const names = new Map(sent.map(({ toUserId, toName }) => [toUserId, toName]));
  const people = [...names].map(([userId, name]) => ({ userId, name }));
  const tzMin = -new Date(now).getTimezoneOffset();
  const asked = readSentAsk(text, people, { now, tzMin });
  return asked && matchPrints(sent, asked, people, { tzMin, max: MOST }).map(({ print }) => print.id);
}
