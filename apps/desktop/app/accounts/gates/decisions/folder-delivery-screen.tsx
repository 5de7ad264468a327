// Somebody offers folders to a workspace: one of its owners sees who and which, and accepts or declines them.

import { Folder } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { FolderDeliveryView } from '#shared/service/folder-delivery.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { OverlayProps } from '../../../core/overlays/known-screens.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { shownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import {
  acceptFolderDelivery,
  declineFolderDelivery,
  getFolderDelivery,
} from '../../../drive/uploads/transfer/folder-delivery.ts';
import { tokenInPath } from '../gate-token.ts';
import { leaveFor } from '../gate-ways.ts';
import { useIsInFront } from '../in-front.ts';
import { DecisionFrame, Face, signedInFor, viewOf } from './decision-frame.tsx';
import './folder-delivery-screen.css';

/**
 * Names the button that shows as busy as well as the request to send.
 */
type Decision = 'accept' | 'decline';

const log = createLogger('FolderDeliveryScreen');

/** Without props it is the page of the delivery that the address names. */
export interface FolderDeliveryProps extends Partial<OverlayProps<{ id: string }>> {
  /** The folders lie in the workspace now. */
  onAccepted?(): void;
  /** `path`: one of the new folders, or the whole workspace. */
  onShow?(path: string): void;
}

/**
 * Serves as a dialog when there is an onClose and as a page otherwise. What it shows comes from
 * the loaded delivery until a decision brings a newer view, and the status of that view picks
 * between the two buttons and the outcome.
 */
export function FolderDeliveryScreen(props: FolderDeliveryProps): ReactNode {
  const { about, onClose, onAccepted, onShow = openInApp } = props;
  // As a page it takes the second part of the path. The id is empty when there is none.
  const id = about?.id ?? tokenInPath(location.pathname);
  const { t } = useTranslation();
  // An empty id is answered with null and no request, which viewOf turns into "missing". On a
  // page, a 401 leads to the sign-in instead of an error.
  const loaded = useAnswer(
    'folder-delivery',
    id,
    async () => (id ? signedInFor(getFolderDelivery(id), !onClose) : null),
    t('folderDelivery.error'),
  );
  // What the service answered to a decision. Once set, it wins over the loaded view.
  const [decided, setDecided] = useState<FolderDeliveryView | 'missing' | null>(null);
  const [busy, setBusy] = useState<Decision | null>(null);
  const [errorKey, setErrorKey] = useState<string | null>(null);
  // A ref, because state changes only with the next render: two clicks within one render would
  // both find busy still null.
  const isDeciding = useRef(false);
  const isInFront = useIsInFront();

  // Sends one decision at a time. Success replaces the view, while a failure either ends the
  // question (404) or leaves a message beside it.
  async function decide(kind: Decision): Promise<void> {
    if (isDeciding.current) return;
    isDeciding.current = true;
    setBusy(kind);
    setErrorKey(null);
    try {
      // The answer is a whole view, so the new status and the paths of the folders come with it.
      setDecided(await (kind === 'accept' ? acceptFolderDelivery(id) : declineFolderDelivery(id)));
      log.info('decided', { kind });
      if (kind === 'accept') onAccepted?.();
    } catch (failure) {
      // Zero stands for a failure that carries no status, such as a lost connection. It gets the
      // general error text.
      const status = statusOf(failure) ?? 0;
      log.warn('decide failed', { kind, status });
      // The delivery is gone, so the buttons give way to the outcome text and no error is shown.
      if (status === 404) setDecided('missing');
      else setErrorKey(status === 410 ? 'folderDelivery.gone' : 'folderDelivery.error');
      // Somebody else has decided or the time is over: loading again brings the present status,
      // and the message stays above it. The guard is released only afterwards.
      if (status === 410) await loaded.again();
    } finally {
      isDeciding.current = false;
      setBusy(null);
    }
  }

  // viewOf gives either the delivery or one of the words "loading", "missing" and "failed".
  const view = decided ?? viewOf(loaded);
  // One word for both cases. Whatever is neither "pending" nor "loading" becomes part of a text
  // key below, as in "folderDelivery.missing", so each such status needs its text.
  const status = typeof view === 'object' ? view.status : view;
  // Folders without a path drop out: paths "a" and null leave just "a". An empty list means there
  // is nothing to open, and the last button closes instead.
  const arrived = typeof view === 'object' ? view.folders.flatMap(({ path }) => path ?? []) : [];
  // Closes the dialog first and then leads on. One arrived folder is opened itself; with two, the
  // workspace is opened by its slug.
  const show = (): void => {
    onClose?.();
    if (typeof view === 'object') onShow(arrived.length === 1 ? arrived[0]! : view.workspace.slug);
  };
  // A page has nothing to close, so it goes on into the app.
  const close = onClose ?? (() => leaveFor('/app'));
  return (
    <DecisionFrame title={t('folderDelivery.title')} onClose={onClose} testId="folder-delivery">
      {view === 'loading' && <Skeleton w="100%" h={140} />}
      {typeof view === 'object' && <Offer view={view} />}
      {errorKey && (
        <p className="ar-error" role="alert">
          {t(errorKey)}
        </p>
      )}
      {status === 'pending' && (
        <div className="ar-actions">
          <Button look="outline" busy={busy === 'decline'} onClick={() => void decide('decline')}>
            {t('folderDelivery.decline')}
          </Button>
          <Button
            look="primary"
            busy={busy === 'accept'}
            disabled={!onClose && !isInFront}
            onClick={() => void decide('accept')}
          >
            {t('folderDelivery.accept')}
          </Button>
        </div>
      )}
      {status !== 'pending' && status !== 'loading' && (
        <>
          <p role="status">{t(`folderDelivery.${status}`)}</p>
          <div className="ar-actions">
            <Button look="primary" autoFocus onClick={arrived.length > 0 ? show : close}>
              {t(arrived.length > 0 ? 'drive.open' : onClose ? 'common.ok' : 'accessReview.toPages')}
            </Button>
          </div>
        </>
      )}
    </DecisionFrame>
  );
}

/**
 * Used when no onShow is given. Encoding keeps a path in one parameter: "studio/Soup" becomes
 * "studio%2FSoup".
 */
function openInApp(path: string): void {
  leaveFor(`/app?folder=${encodeURIComponent(path)}`);
}

/**
 * Says who offers what to which workspace. The list is keyed by position, as two folders may have
 * the same name.
 */
function Offer({ view: { sender, workspace, folders } }: { view: FolderDeliveryView }): ReactNode {
  const { t } = useTranslation();
  const names = { name: sender.name, workspace: shownWorkspaceName(workspace.name, t), count: folders.length };
  return (
    <div className="ar-asker">
      <Face {...sender} />
      <div>
        <p>{t(folders.length > 1 ? 'folderDelivery.offersMany' : 'folderDelivery.offers', names)}</p>
        <ul className="fd-folders">
          {folders.map(({ name }, place) => (
            <li key={place}>
              <Folder size={18} strokeWidth={1.6} aria-hidden="true" />
              {name}
            </li>
          ))}
        </ul>
      </div>
    </div>
  );
}
