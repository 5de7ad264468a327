// When a file is to go. The service keeps the time apart from the file: one that was set for a send that failed would hold
// back the next, which says nothing of it.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';

/** The targets that were given a time here, for as long as the page lives: the service may not have shown it yet. */
const TIMED = new Set<string>();

/** Comes before every send. `at`: null where it goes now. */
export async function setSendTime(
  host: Pick<TeammateHost, 'schedule'>,
  ask: ReceivedAsk,
  at: number | null,
): Promise<void> {
  const { id, scheduled } = ask.target;
  if (!host.schedule || (at === null && !scheduled && !TIMED.has(id))) return;
  // An answer that is lost on its way may have been given.
  if (at !== null) TIMED.add(id);
  await host.schedule(ask, at === null ? null : new Date(at).toISOString());
  if (at === null) TIMED.delete(id);
}
