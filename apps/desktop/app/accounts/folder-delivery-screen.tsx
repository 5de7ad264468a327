// Somebody offers folders to a workspace: one of its owners sees who and which, and accepts or declines them.
import { Folder } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import type { FolderDeliveryView } from '#shared/service/folder-delivery.ts';
import { Button } from '../core/kit/controls/button.tsx';
import { QuietDialog } from '../core/kit/dialogs/quiet-dialog.tsx';
import { UserAvatar } from '../core/kit/people/user-avatar.tsx';
import { Skeleton } from '../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../core/log/logger.ts';
import type { OverlayProps } from '../core/overlays/known-screens.ts';
import { statusOf } from '../core/service/network-error.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { shownWorkspaceName } from '../core/workspace/workspace-name.ts';
import {
  acceptFolderDelivery,
  declineFolderDelivery,
  getFolderDelivery,
} from '../drive/uploads/transfer/folder-delivery.ts';
import './access-request-screen.css';
import './folder-delivery-screen.css';

type Loaded = FolderDeliveryView | 'loading' | 'missing' | 'failed';
type Decision = 'accept' | 'decline';

const log = createLogger('FolderDeliveryScreen');

export interface FolderDeliveryProps extends OverlayProps<{ id: string }> {
  /** The folders lie in the workspace now. */
  onAccepted(): void;
  /** `path`: one of the new folders, or the whole workspace. */
  onShow(path: string): void;
}

export function FolderDeliveryScreen(props: FolderDeliveryProps): ReactNode {
  const { about, onClose, onAccepted, onShow } = props;
  const { id } = about;
  const { t } = useTranslation();
  const [view, setView] = useState<Loaded>('loading');
  const [busy, setBusy] = useState<Decision | null>(null);
  const [errorKey, setErrorKey] = useState<string | null>(null);
  const load = useCallback(
    () =>
      getFolderDelivery(id).then(setView, (error) => setView(statusOf(error) === 404 ? 'missing' : 'failed')),
    [id],
  );
  useEffect(() => void load(), [load]);

  async function decide(kind: Decision): Promise<void> {
    if (busy) return;
    setBusy(kind);
    setErrorKey(null);
    try {
      setView(await (kind === 'accept' ? acceptFolderDelivery(id) : declineFolderDelivery(id)));
      log.info('decided', { kind });
      if (kind === 'accept') onAccepted();
    } catch (failure) {
      const status = statusOf(failure) ?? 0;
      log.warn('decide failed', { kind, status });
      if (status === 404) setView('missing');
      else setErrorKey(status === 410 ? 'folderDelivery.gone' : 'folderDelivery.error');
      if (status === 410) await load();
    } finally {
      setBusy(null);
    }
  }

  const status = typeof view === 'object' ? view.status : view;
  const arrived = typeof view === 'object' ? view.folders.flatMap(({ path }) => path ?? []) : [];
  const show = (): void => {
    onClose();
    if (typeof view === 'object') onShow(arrived.length === 1 ? arrived[0]! : view.workspace.slug);
  };
  return (
    <QuietDialog title={t('folderDelivery.title')} onClose={onClose} testId="folder-delivery">
      <div className="ar-body">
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
            <Button look="primary" busy={busy === 'accept'} onClick={() => void decide('accept')}>
              {t('folderDelivery.accept')}
            </Button>
          </div>
        )}
        {status !== 'pending' && status !== 'loading' && (
          <>
            <p role="status">{t(`folderDelivery.${status}`)}</p>
            <div className="ar-actions">
              <Button look="primary" autoFocus onClick={arrived.length > 0 ? show : onClose}>
                {t(arrived.length > 0 ? 'drive.open' : 'common.ok')}
              </Button>
            </div>
          </>
        )}
      </div>
    </QuietDialog>
  );
}

function Offer({ view: { sender, workspace, folders } }: { view: FolderDeliveryView }): ReactNode {
  const { t } = useTranslation();
  const names = { name: sender.name, workspace: shownWorkspaceName(workspace.name, t), count: folders.length };
  return (
    <div className="ar-asker">
      <UserAvatar name={sender.name} avatarUrl={sender.avatarUrl} size={40} decorative />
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
