// A press on the quiet mark, or on a notification, leads to what it is about.
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { openAskInThread } from '../../thread/screen/open-ask.ts';
import { retainWebCompanion } from './web-companion.ts';

/** Whoever has waited longest comes first. False when nobody waits. */
export async function openNeeds(host: TeammateHost): Promise<boolean> {
  const { needs, release } = retainWebCompanion(host);
  const oldest = (await needs()).at(-1);
  release();
  if (oldest) openAskInThread(oldest.askId);
  return oldest !== undefined;
}
