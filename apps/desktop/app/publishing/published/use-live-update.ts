// Shows everybody the page as it is saved now, when it is live already.
import { useRef, useState } from 'react';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { linkFromStatus, type PublishedLink, type PublishedLinkTarget } from '../../exports/published-link.ts';
import { announcePublishChanged } from '../publish/announce.ts';

/**
 * `canRun` is for the control that starts an update. `run` itself doesn't look at the link; it
 * depends on the fresh status that `republish` reads.
 */
export interface LiveUpdate {
  canRun: boolean;
  updating: boolean;
  run(): Promise<void>;
}

/** An update that is quicker still shows for so long. */
const SHOWN_MS = 500;
const log = createLogger('publish');

/** `save` writes what was typed last; with an answer of false nothing is updated. */
export function useLiveUpdate(
  target: PublishedLinkTarget | null,
  link: PublishedLink,
  save: () => Promise<boolean>,
): LiveUpdate {
  const [updating, setUpdating] = useState(false);
  // A ref changes at once, whereas `updating` changes with the next render. Two calls in the same
  // tick would both pass a check of the state.
  const isRunning = useRef(false);
  const isShown = useIsShown();

  return {
    canRun: Boolean(target?.file) && link.state === 'live',
    updating,
    async run() {
      if (!target?.file || isRunning.current) return;
      isRunning.current = true;
      setUpdating(true);
      const start = performance.now();
      try {
        // Failures are caught and shown in there, so `run` resolves after a failed update too.
        await republish(target, save);
      } finally {
        // Waits for the rest of the half second: after 120 ms of work another 380 ms. After 700 ms
        // the delay is -200, which a timer treats as zero.
        await new Promise((resolve) => setTimeout(resolve, start + SHOWN_MS - performance.now()));
        isRunning.current = false;
        if (isShown()) setUpdating(false);
      }
    },
  };
}

/**
 * The order matters: save first, so that the service publishes the latest text, then read the
 * status, then publish. An error at any step skips the later ones and ends in a single toast.
 */
async function republish(
  { workspaceId, folderId, file }: PublishedLinkTarget,
  save: () => Promise<boolean>,
): Promise<void> {
  const start = performance.now();
  const here = { workspace: workspaceId, folder: folderId };
  const quietly = { credentials: 'include', silent: true } as const;
  try {
    if (!(await save())) throw new Error('not saved');
    // Somebody may have taken it off the web, or shown it to others, since this window has looked.
    const status = 'GET /workspaces/:workspace/folders/:folder/publish/status';
    const now = linkFromStatus(await ask(status, here, { query: { file: file! }, ...quietly }));
    // An unknown state is no proof that the page was taken down, so it counts as a failure and not
    // as "unpublished".
    if (now.state === 'unknown') throw new Error('not known');
    if (now.state === 'live') {
      // The visibility comes from the status read just now, so an update keeps a page unlisted if
      // it has become so meanwhile.
      const body = { file: file!, visibility: now.visibility };
      await ask('POST /workspaces/:workspace/folders/:folder/publish/file', here, { body, ...quietly });
      log.debug('[live-update] republished', Math.round(performance.now() - start));
    } else showToast(translateStandalone('publish.unpublishedFile'), { kind: 'warning' });
    // Also announced when the page turned out not to be live, because the link shown in this
    // window is out of date then.
    announcePublishChanged();
  } catch (error) {
    const status = statusOf(error);
    if (status) log.warn('[live-update] republish refused', { status });
    else log.error('[live-update] republish threw');
    showToast(translateStandalone('editorBar.updateFailed'), { kind: 'error' });
  }
}
