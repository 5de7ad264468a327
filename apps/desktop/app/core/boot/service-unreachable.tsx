// What the shell shows when the service doesn't answer at the start: what it means, another try, and the way into the
// workspace on this computer, which needs no service.
import { CloudOff, Laptop } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useBranding } from '../account/branding.ts';
import { isLocalContext, localWorkspaceBridge } from '../host/host.ts';
import { Button } from '../kit/controls/button.tsx';
import { setPrivateModeOn } from '../private-mode/switch.ts';
import { localWorkspaceNameI18nKey } from '../private-mode/this-computer.ts';
import { useTranslation } from '../words/provider.tsx';
import { NoticeScreen } from './notice-screen.tsx';

/** `onRetry` asks the service again, and settles when it is known what came of it. */
export function BootUnreachable({ onRetry }: { onRetry(): unknown }): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  const [isAsking, setAsking] = useState(false);
  const retry = async (): Promise<void> => {
    setAsking(true);
    await onRetry();
    setAsking(false);
  };
  return (
    <NoticeScreen
      testId="boot-unreachable"
      icon={<CloudOff size={28} strokeWidth={1.7} />}
      title={t('boot.unreachableTitle', { brand: name })}
      actions={
        <>
          <Button look="primary" busy={isAsking} onClick={() => void retry()} testId="boot-retry">
            {t('common.retry')}
          </Button>
          <LocalWorkspaceDoor />
        </>
      }
    >
      <p>{t('boot.unreachableBody')}</p>
    </NoticeScreen>
  );
}

/** Shows only where there is such a workspace and an account has been bound to it. */
export function LocalWorkspaceDoor(): ReactNode {
  const { t } = useTranslation();
  const isOpen = useHasLocalWorkspace();
  if (!isOpen) return null;
  return (
    <Button look="outline" onClick={() => void setPrivateModeOn(true)} testId="local-workspace-door">
      <Laptop size={16} />
      {t(localWorkspaceNameI18nKey())}
    </Button>
  );
}

/** Asked once. Inside that workspace there is nothing to ask. */
function useHasLocalWorkspace(): boolean {
  const [hasOne, setHasOne] = useState(false);
  useEffect(() => {
    const bridge = localWorkspaceBridge();
    if (!bridge || isLocalContext()) return;
    let isShown = true;
    bridge.status().then(
      ({ available, hasIdentity }) => {
        if (isShown) setHasOne(available && hasIdentity);
      },
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, []);
  return hasOne;
}
