// Takes a folder or a page off the web again.
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { errText, statusOf } from '../../core/service/network-error.ts';
import type { Translate } from '../../core/words/translate.ts';
import { announcePublishChanged } from './announce.ts';
import { type PublishPlace, unpublish } from './requests.ts';

const log = createLogger('publish');

/** Whether the person means it. */
export function askToTakeBack({ file }: PublishPlace, t: Translate): Promise<boolean> {
  // A null `file` stands for the whole folder, which gets a question of its own.
  const question = file === null ? 'publish.unpublishConfirmBodyFolder' : 'publish.unpublishConfirmBodyFile';
  return showConfirmOverlay(t(question), {
    title: t('publish.unpublishConfirmTitle'),
    confirmLabel: t('publish.unpublishConfirmButton'),
    danger: true,
  });
}

/** Says itself how it went. `onDone` is called once nobody sees it any more. */
export async function takeBack(place: PublishPlace, t: Translate, onDone?: () => void): Promise<void> {
  const mode = place.file === null ? 'folder' : 'file';
  // Counted before the request goes out, so refused attempts are included.
  trackFeature('publish.unpublish', { variant: mode });
  try {
    // Only the request stands inside the try: an error thrown by `onDone` later on isn't reported
    // as a failed unpublish.
    await unpublish(place);
  } catch (error) {
    log.warn('unpublish failed', { about: statusOf(error) || errText(error, 'no reason given'), mode });
    // The service's own words come first; the general sentence steps in when it gave none.
    showToast(refusalOf(error) || t('publish.unpublishFailed'), { kind: 'error', code: 'unpublish_failed' });
    // The promise still resolves, so a caller learns of success only through `onDone`.
    return;
  }
  log.debug('[unpublish] done', { mode });
  showToast(t(mode === 'file' ? 'publish.unpublishedFile' : 'publish.unpublishedFolder'), { kind: 'success' });
  // Runs before the announcement, so the caller has already updated its own state when others are
  // told.
  onDone?.();
  announcePublishChanged();
}

/** The service's own words; it may have several. */
function refusalOf(error: unknown): string {
  const message = error instanceof ApiError ? (error.data as { message?: unknown } | null)?.message : null;
  // ["a", "b"] becomes "a, b". An empty list gives an empty text, so the general sentence is
  // shown.
  if (Array.isArray(message)) return message.join(', ');
  return message ? String(message) : '';
}
