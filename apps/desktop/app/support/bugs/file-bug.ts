// Sends a report of the program, or says why it can't be sent.
import { type FiledBug, REPORT_SIZES } from '#shared/service/support.ts';
import { createLogger } from '../../core/log/logger.ts';
import { type AnswerOf, ask } from '../../core/service/ask.ts';
import { errText, statusOf } from '../../core/service/network-error.ts';
import type { Translate } from '../../core/words/translate.ts';

export type FiledReport = AnswerOf<'POST /support/bugs'>;

export interface BugWords {
  description: string;
  hasConsent: boolean;
  /** Empty unless it is to be sent. */
  consoleLog: string;
  screenshot?: string;
}

/**
 * Measured after trimming, so spaces don't help to reach it.
 */
const SHORTEST = 5;

const log = createLogger('BugFiler');

/** Rejects with an error whose message the person reads. */
export async function fileBug(words: BugWords, t: Translate): Promise<FiledReport> {
  const description = words.description.trim();
  if (description.length < SHORTEST) throw new Error(t('bug.errMinLength', { n: SHORTEST }));
  // Past this check consent is certain, which is why the body can state `accessConsent: true`
  // outright.
  if (!words.hasConsent) throw new Error(t('bug.consentRequired'));
  const consoleLog = words.consoleLog.slice(0, REPORT_SIZES.logChars);
  // An empty log or a missing screenshot spreads to nothing, so its field is left out, not sent
  // empty.
  const body: FiledBug = {
    url: location.href,
    description,
    accessConsent: true,
    userAgent: navigator.userAgent,
    ...(consoleLog && { consoleLog }),
    ...(words.screenshot && { screenshotDataUrl: words.screenshot }),
  };
  try {
    // The `await` is needed: without it a rejection would pass by the `catch` and reach the person
    // untranslated.
    return await ask('POST /support/bugs', {}, { body, noRetry: true, silent: true });
  } catch (failure) {
    throw new Error(wordsFor(failure, t), { cause: failure });
  }
}

/**
 * Without a status the failure gets the network's wording. With one, the service's own message is
 * preferred: a 429 that says `Too many today` is shown in just those words.
 */
function wordsFor(failure: unknown, t: Translate): string {
  const status = statusOf(failure);
  if (!status) {
    log.error('[bug-filer] submit failed', failure);
    return errText(failure, t('bug.errNetwork'));
  }
  log.warn(`[bug-filer] submit refused: HTTP ${status}`);
  // `Object` turns missing or null data into an empty object, so taking `message` from it can't
  // throw.
  const { message } = Object((failure as { data?: unknown }).data) as { message?: unknown };
  return typeof message === 'string' && message ? message : t('bug.errFileFailed');
}
