// The one notice about the connection and the person's work, in the corner of the window for as long as it holds.
import { type ReactNode, useEffect } from 'react';
import { createPortal } from 'react-dom';
import { useBranding } from '../../../core/account/branding.ts';
import { isElectron, isLocalContext } from '../../../core/host/host.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { toastObstacles } from '../../../core/kit/place/toast-lift.ts';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import { formatTime } from '../../../core/words/dates.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { pickConnectionNotice } from '../../../editor/status/connection-notice.ts';
import { place } from '../../place/place.ts';
import { livePage } from '../live-page.ts';
import { openFile } from '../open-file.ts';
import { runSave } from '../saving/run-save.ts';
import { saveState } from '../saving/save-status.ts';
import { connectionFacts } from './connection-facts.ts';
import { noticeDock } from './notice-dock.ts';
import './connection-line.css';

/**
 * Everything that bears on the notice is read from stores, so a change in any of them draws it
 * anew. `pickConnectionNotice` weighs it all and gives one notice or null; what is left to decide
 * here is how much of it is shown and where.
 */
export function ConnectionLine(): ReactNode {
  const { t } = useTranslation();
  const facts = useStore(connectionFacts);
  const { allowOfflineEditing } = useBranding();
  // All three must hold: a window that is offline stays open for writing when the service allows
  // that, or when its context is local.
  const isPaused = !facts.online && !allowOfflineEditing && !isLocalContext();
  // Without an open file there is nothing unsaved, hence the comparison with `true`.
  const hasUnsavedChanges = useStore(openFile, (file) => file?.isDirty === true);
  const signedIn = useStore(session, ({ user }) => user !== null);
  const { savedAt, status } = useStore(saveState);
  // Whoever shows their slides to others has nothing to save.
  const isShowing = useStore(place, ({ fullscreenPreview }) => fullscreenPreview);
  const notice = isShowing
    ? null
    : pickConnectionNotice({
        ...facts,
        hasUnsavedChanges,
        signedIn,
        desktopApp: isElectron(),
        editingBlockedOffline: isPaused,
      });
  // After a refusal, nothing is tried again by itself.
  const isRefused = notice?.kind === 'save-stuck' && status === 'error';
  usePausedPage(isPaused);
  const isTold = notice !== null;
  // Effects run once the notice is in the document or gone from it, so whoever measures after this
  // finds the new state. The number isn't how many obstacles there are: it grows both when a
  // notice comes and when it goes, so that each change gives the store a new value.
  useEffect(() => {
    document.body.toggleAttribute('data-connection-told', isTold);
    toastObstacles.update((count) => count + 1);
  }, [isTold]);
  const dock = useStore(noticeDock);
  // The outer element stays even when there is no notice, since screen readers announce reliably
  // only what changes inside a status region that is already there.
  const line = (
    <div className="sh-connection" role="status">
      {notice && (
        <div
          className="sh-connection-notice"
          data-tone={notice.tone}
          data-toast-avoid=""
          data-testid="connection-notice"
        >
          <p>
            {notice.messageKeys.slice(0, isRefused ? 1 : undefined).map((key) => (
              <span key={key}>{t(key)} </span>
            ))}
            {notice.showLastSaved && savedAt !== null && (
              <span>
                {t('connection.lastSaved', { time: (locale: string) => formatTime(savedAt, locale) })}
              </span>
            )}
          </p>
          {notice.tryNow && <Button onClick={tryNow}>{t('connection.tryNow')}</Button>}
        </div>
      )}
    </div>
  );
  // With a dock, the line is drawn inside that element, wherever it stands; without one, it stays
  // where the component is rendered.
  return dock ? createPortal(line, dock) : line;
}

/** Where the service wants nobody to write without a connection, the open page can't be changed until it is back. */
function usePausedPage(isPaused: boolean): void {
  useEffect(() => {
    // A page that was never paused gets no message at all, not even that it may be changed.
    if (!isPaused) return;
    const tell = (readOnly: boolean) => toEditorFrame('set-editor-readonly', { readOnly, reason: 'offline' });
    tell(true);
    // A frame that becomes ready during the pause may have missed the first message, so it is told
    // again.
    const end = onFrameReport('frame:ready', () => tell(true));
    // Runs when the pause ends and also when the component goes, so the page doesn't stay closed.
    // Listening ends first, so that no later report can close it again.
    return () => {
      end();
      tell(false);
    };
  }, [isPaused]);
}

function tryNow(): void {
  // The sync client is loaded only when somebody asks, and not in a local context. Nothing waits
  // for it: the save of the open page below starts at once.
  if (!isLocalContext())
    void import('../../../editor/sync/sync-client.ts').then(({ kickSync }) => kickSync('asked for'));
  const page = livePage();
  // Without a live page, there is nothing here to save.
  if (page) void runSave(page);
}
