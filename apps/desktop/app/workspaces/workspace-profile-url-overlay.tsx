// The public address of a workspace's profile page: to copy, to hand on, or to look at.
import { ExternalLink, Link, Share2 } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { copyText } from '../core/host/copy-text.ts';
import { Button } from '../core/kit/controls/button.tsx';
import { QuietDialog } from '../core/kit/dialogs/quiet-dialog.tsx';
import { DrawnCheck } from '../core/kit/marks/drawn-check.tsx';
import { createLogger } from '../core/log/logger.ts';
import { canShareNatively } from '../core/phone/share-and-touch.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { shareLinkOut } from '../publishing/share-link/share-link-out.ts';
import './workspace-profile-url-overlay.css';

export interface WorkspaceProfileUrlOverlayProps {
  /** Of the workspace. */
  name: string;
  /** Undefined while it isn't known yet, and null when the page is on no address. */
  address: string | null | undefined;
  onClose(): void;
}

const COPIED_MS = 2000;

const log = createLogger('WorkspaceProfileUrl');

/**
 * Everything hangs on `address`. Only with one are there buttons in the footer; without one the
 * body shows a status line instead, and null and undefined differ only in its words.
 */
export function WorkspaceProfileUrlOverlay(props: WorkspaceProfileUrlOverlayProps): ReactNode {
  const { name, address, onClose } = props;
  const { t } = useTranslation();
  // Null at rest. 'done' changes the copy button's icon and label, 'failed' fills the alert line.
  // A failure has no timer and stays until the next attempt ends.
  const [copy, setCopy] = useState<'done' | 'failed' | null>(null);
  // Only a success runs out, after 2000 ms. The cleanup stops the timer when the overlay goes away
  // or `copy` changes. A second success while 'done' still stands changes no state, so the first
  // timer runs on.
  useEffect(() => {
    if (copy !== 'done') return;
    const timer = setTimeout(() => setCopy(null), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copy]);

  const onCopy = async (): Promise<void> => {
    // The assertion holds because the copy button is rendered only when there is an address.
    const isThere = await copyText(address!);
    if (!isThere) log.warn('[profile-url] copy failed');
    setCopy(isThere ? 'done' : 'failed');
  };
  // A translation key, used only when there is no address: null says there is none, undefined says
  // it is still loading.
  const waiting = address === null ? 'workspaceProfileUrl.none' : 'common.loading';
  // The alert paragraph at the end is rendered even when it has nothing to say, so that a screen
  // reader already knows the live region when the failure text appears in it.
  return (
    <QuietDialog
      title={t('workspaceProfileUrl.title')}
      subtitle={t('workspaceProfileUrl.lede', { name })}
      testId="workspace-profile-url"
      onClose={onClose}
      footer={
        address && (
          <div className="wpu-buttons">
            <Button look="outline" onClick={() => window.open(address, '_blank', 'noopener,noreferrer')}>
              <ExternalLink size={16} aria-hidden="true" />
              {t('workspaceProfileUrl.open')}
            </Button>
            {canShareNatively() && (
              <Button look="outline" onClick={() => void shareLinkOut({ title: name, url: address })}>
                <Share2 size={16} aria-hidden="true" />
                {t('workspaceProfileUrl.share')}
              </Button>
            )}
            <Button look="primary" data-autofocus="" onClick={() => void onCopy()}>
              {copy === 'done' ? <DrawnCheck size={16} /> : <Link size={16} aria-hidden="true" />}
              {t(copy === 'done' ? 'common.copied' : 'workspaceProfileUrl.copy')}
            </Button>
          </div>
        )
      }
    >
      {address ? (
        <p className="wpu-address" dir="ltr">
          {address}
        </p>
      ) : (
        <p role="status">{t(waiting)}</p>
      )}
      <p className="wpu-problem" role="alert">
        {copy === 'failed' && t('workspaceProfileUrl.copyFailed')}
      </p>
    </QuietDialog>
  );
}
