// Stands in place of the app when the desktop program around it is too old for it.
import { Download } from 'lucide-react';
import type { ReactNode } from 'react';
import { ShellContract } from '#shared/shell/shell-capabilities.ts';
import { shellCapabilities } from '../host/host.ts';
import { useTranslation } from '../words/provider.tsx';
import { NoticeScreen } from './notice-screen.tsx';

export function ShellUpdate(): ReactNode {
  const { t } = useTranslation();
  return (
    <NoticeScreen
      testId="shell-update"
      icon={<Download size={28} strokeWidth={1.7} />}
      title={t('desktop.update.title')}
      actions={
        <a
          className="ds-button"
          data-look="primary"
          href="/downloads"
          target="_blank"
          rel="noopener noreferrer"
        >
          {t('desktop.update.action')}
        </a>
      }
    >
      <p>{t('desktop.update.detail')}</p>
    </NoticeScreen>
  );
}

/** Never true outside the desktop program. */
export function needsNewerShell(): boolean {
  const platform = shellCapabilities()?.platform;
  return platform !== undefined && platform.version < ShellContract.webNeeds;
}
