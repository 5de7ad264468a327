// The end of an account, as far as this device is concerned.
import { forgetAskOutboxesHere } from '../../core/asks/forget-outboxes.ts';
import { clearAuthToken } from '../../core/session/auth-token.ts';
import { giveUpPages, livePage, pagesLeft } from '../open-page/live-page.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { forgetRetry } from '../open-page/saving/retry-save.ts';
import { holdWrites } from '../open-page/saving/write-page.ts';
import { forgetPerson } from './forget-person.ts';

/**
 * Nothing is written into workspaces that are on their way out, and nothing of them stays in this browser. The folder in which
 * the computer's program keeps the teammate's things stays: files that came and aren't saved yet lie there, too.
 */
export async function endAccount(remove: () => Promise<unknown>): Promise<void> {
  // Should the service refuse, the last words are in their file.
  await flushPendingSave({ all: true });
  const releases = [livePage(), ...pagesLeft()].map((page) => page && holdWrites(page));
  try {
    await remove();
  } catch (error) {
    for (const release of releases) release?.(true);
    throw error;
  }
  forgetRetry();
  giveUpPages();
  clearAuthToken();
  await forgetAskOutboxesHere();
  forgetPerson();
  location.assign('/app');
}
