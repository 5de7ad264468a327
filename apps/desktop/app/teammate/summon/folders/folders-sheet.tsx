// All of the person's folders in one sheet, with the way to what others may ask for.
import { type ReactNode, useState } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Sheet } from '../../settings/sheets/sheet.tsx';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { MyFolders } from './mine/my-folders.tsx';
import { Askers } from './who/askers.tsx';
import { FolderWho, firmsOf } from './who/folder-who.tsx';

/**
 * One piece of state, whoPath, links the list to the second sheet. A row in MyFolders hands its
 * path to onWho, FolderWho is drawn on top for that path, and closing it sets the path back to
 * null. Without canShare the list gets no onWho, so its rows show no button for changing who may
 * ask and whoPath stays null.
 */
export function FoldersSheet({ env, onClose }: { env: ThreadEnv; onClose(): void }): ReactNode {
  const { t, locale, tm, host, say, conn, openSheet } = env;
  const [whoPath, setWhoPath] = useState<string | null>(null);
  // On this computer without a service there is nobody with whom to share.
  const canShare = host.caps.shareFolders && !isLocalContext();
  // Read once and handed to both MyFolders and Askers, so that both name firms from the same list.
  const firms = firmsOf(conn);
  return (
    <Sheet
      title={t('teammate.folders.title')}
      lede={t(canShare ? 'teammate.folders.lede' : 'teammate.folders.ledeAlone')}
      wide
      testId="folders-sheet"
      onClose={onClose}
    >
      <MyFolders
        t={t}
        locale={locale}
        tm={tm}
        host={host}
        say={say}
        firms={firms}
        onWho={canShare ? setWhoPath : undefined}
      />
      {canShare && <Askers t={t} locale={locale} tm={tm} firms={firms} />}
      {canShare && (
        <div className="qd-foot">
          <Button
            look="primary"
            testId="folders-share"
            onClick={() => {
              // Closing comes before opening: the other way round, an onClose that clears
              // whichever sheet is open would take the new one away as well.
              onClose();
              openSheet('share');
            }}
          >
            {t('teammate.folders.share')}
          </Button>
        </div>
      )}
      {whoPath && (
        <FolderWho env={env} path={whoPath} teamId={tm.state.workspaceId} onClose={() => setWhoPath(null)} />
      )}
    </Sheet>
  );
}
