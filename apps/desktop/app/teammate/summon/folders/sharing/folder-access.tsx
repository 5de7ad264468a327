// What keeps a shared folder's files from being read: the browser, or a cloud that still has them.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../../core/log/logger.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { TEAMMATE_PRODUCT } from '../../../../core/words/translate.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import type { ReadFolder } from '../mine/folder-rows.ts';

export type Cloud = 'icloud' | 'onedrive' | 'gdrive' | 'dropbox' | 'cloud';

/**
 * The first match wins, so a path that fits two patterns gets the earlier name. The patterns are
 * in small letters because `cloudOf` folds the path before testing.
 */
const CLOUDS: readonly [cloud: Cloud, path: RegExp][] = [
  ['icloud', /mobile documents|icloud/],
  ['onedrive', /onedrive/],
  ['gdrive', /google drive|googledrive|my drive/],
  ['dropbox', /dropbox/],
];
const log = createLogger('teammate');

/**
 * It goes by the path's text alone. "G:\My Drive" becomes "g:\my drive" and gives "gdrive";
 * "/srv/x" fits no pattern and gives the general "cloud".
 */
export function cloudOf(path: string): Cloud {
  const folded = path.toLowerCase();
  return CLOUDS.find(([, pattern]) => pattern.test(folded))?.[0] ?? 'cloud';
}

export interface FolderAccessProps {
  folder: ReadFolder;
  host: Pick<TeammateHost, 'requestFolderPermission'>;
  say(text: string): void;
}

export function FolderAccess({ folder, host, say }: FolderAccessProps): ReactNode {
  const { t, locale } = useTranslation();
  // Without a figure `cloudOnly` is 0, and the note about the cloud stays away.
  const { path, name, permission, cloudOnly = 0 } = folder;
  const [isBusy, setBusy] = useState(false);
  const words = { name, product: TEAMMATE_PRODUCT.name };
  // The `!` on the host's method holds because the button is disabled where the method is missing.
  async function letLook(): Promise<void> {
    setBusy(true);
    // A rejected request becomes null and is treated like any answer other than "granted": the
    // button is freed and the person is told. `Object(error)` lets the message be read even if
    // null or undefined was thrown.
    const answer = await host.requestFolderPermission!(path).catch((error) => {
      log.warn('[teammate-folder] permission ask failed', { message: Object(error).message });
      return null;
    });
    setBusy(false);
    if (answer !== 'granted') say(t('teammate.thread.share.stillNo', { name }));
  }
  return (
    <>
      {permission === 'prompt' && (
        <Button look="outline" disabled={isBusy || !host.requestFolderPermission} onClick={letLook}>
          {t('teammate.thread.share.letLook', words)}
        </Button>
      )}
      {permission === 'denied' && <p className="fo-note">{t('teammate.thread.share.denied', words)}</p>}
      {cloudOnly > 0 && (
        <p className="fo-note">
          {t(`teammate.thread.share.cloud.${cloudOf(path)}`, { count: cloudOnly.toLocaleString(locale) })}
        </p>
      )}
    </>
  );
}
