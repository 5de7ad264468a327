// Removes what a device keeps of the person who has worked on it, for the sake of the next one.
import { forgetWhoseAccount } from '../../core/account/prior-session.ts';
import { clearAnalyticsState } from '../../core/analytics/visit.ts';
import { idbStore } from '../../core/asks/idb-store.ts';
import { forgetSentLedgers } from '../../core/asks/sent-ledger.ts';
import { dropOffers } from '../../core/kit/notices/notices.ts';
import { clearLogLevelOverride, createLogger } from '../../core/log/logger.ts';
import { clearPhoneScreens } from '../../core/phone/clear-screens.ts';
import {
  ANALYSIS_WORDS_KEY,
  COMMENT_WORDS_KEY,
  FORGOTTEN_BEGINNINGS,
  FORGOTTEN_KEYS,
  POST_WORDS_KEY,
  SHARED_FILES_DATABASE,
  TICKET_FILES_DATABASE,
  TICKET_WORDS_KEY,
} from '../../core/session/kept-of-person.ts';
import { session } from '../../core/session/session.ts';
import { forgetDriveStorage } from '../../drive/drive-storage.ts';
import { clearAllDrafts } from '../../drive/files/drafts/page-draft.ts';
import { forgetCopies } from '../../private-share/phone/forget-copies.ts';
import { forgetRequests } from '../open-page/problem/request-marks.ts';
import { forgetAddresses } from '../workspaces/former-addresses.ts';
import { forgetLastPerson, forgetLastSession } from './last-session.ts';

const log = createLogger('session');

/**
 * A step that fails holds up no other. Drafts stay when the person has not signed out: nobody else sees them, and they
 * may come back for their words.
 */
export function forgetPerson({ keepDrafts = false } = {}): void {
  const steps = [
    clearPhoneScreens,
    () => removeKeys((key) => FORGOTTEN_KEYS.includes(key)),
    () => removeKeys((key) => FORGOTTEN_BEGINNINGS.some((beginning) => key.startsWith(beginning))),
    forgetSentLedgers,
    clearLogLevelOverride,
    clearAnalyticsState,
    () => keepDrafts || clearAllDrafts(),
    () => keepDrafts || removeKeys((key) => key.startsWith(ANALYSIS_WORDS_KEY + whose())),
    () => keepDrafts || removeKeys((key) => key.startsWith(COMMENT_WORDS_KEY + whose())),
    () => keepDrafts || removeKeys((key) => key.startsWith(POST_WORDS_KEY + whose())),
    () => keepDrafts || removeKeys((key) => key.startsWith(TICKET_WORDS_KEY + whose())),
    () => keepDrafts || void dropFiles(TICKET_FILES_DATABASE, whose()),
    () => keepDrafts || void dropFiles(SHARED_FILES_DATABASE, whose()),
    () => keepDrafts || forgetAddresses(),
    forgetDriveStorage,
    forgetLastSession,
    forgetLastPerson,
    forgetWhoseAccount,
    forgetRequests,
    dropOffers,
    () => keepDrafts || forgetCopies(),
    () => void dropDatabases(),
    () => sessionStorage.clear(),
  ];
  for (const step of steps) {
    try {
      step();
    } catch (error) {
      log.warn('[logout] a step failed', error);
    }
  }
}

/** What others have left here waits for them. Of nobody in particular, all goes. */
function whose(): string {
  const { user } = session.get();
  return user ? `${user.id}:` : '';
}

async function dropFiles(database: string, owner: string): Promise<void> {
  try {
    await idbStore(database).deletePrefix(owner);
  } catch {
    // Here, the browser keeps no files.
  }
}

function removeKeys(isTheirs: (key: string) => boolean): void {
  for (const key of Object.keys(localStorage).filter(isTheirs)) localStorage.removeItem(key);
}

/** The copies of shared pages and the app's own databases. Browsers that can't list them keep them. */
async function dropDatabases(): Promise<void> {
  try {
    for (const { name } of (await indexedDB.databases?.()) ?? []) {
      if (name && /^(?:yjs-|veskarune-)/.test(name)) indexedDB.deleteDatabase(name);
    }
  } catch {
    // The next sign-out tries again.
  }
}
