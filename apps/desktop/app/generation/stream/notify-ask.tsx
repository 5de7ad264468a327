// Who puts the app away while something is made is told when it is ready. On the phone that is offered.
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { nativePushAvailable, refreshNativePushPermission } from '../../core/phone/push.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { askWhenLeft, requestGenNotifyPermissionInteractive } from '../notifications/permission.ts';

/**
 * Stays hidden until the permission is known, then goes from the offer through the asking to a
 * confirmation, or back to hidden.
 */
export function AppNotifyAsk(): ReactNode {
  const { t } = useTranslation();
  const [state, setState] = useState<'hidden' | 'ask' | 'asking' | 'on'>('hidden');
  // Runs once and does not depend on the state below, so it also happens where the offer is never
  // shown. Whatever it returns is React's cleanup.
  useEffect(askWhenLeft, []);
  useEffect(() => {
    if (!nativePushAvailable()) return;
    let isGone = false;
    void refreshNativePushPermission().then((permission) => {
      // Only an undecided permission leads to the offer; one granted earlier shows nothing, not
      // even the confirmation.
      if (!isGone && permission === 'default') setState('ask');
    });
    return () => {
      isGone = true;
    };
  }, []);
  if (state === 'hidden') return null;
  if (state === 'on') return <p className="gss-ask">{t('genStream.notifyAsk.on')}</p>;
  const ask = async (): Promise<void> => {
    // Disables the button while the answer is awaited, so that it can't be pressed twice.
    setState('asking');
    setState((await requestGenNotifyPermissionInteractive()) === 'granted' ? 'on' : 'hidden');
  };
  return (
    <div className="gss-ask">
      <p>{t('genStream.notifyAsk.line')}</p>
      <Button look="outline" disabled={state === 'asking'} onClick={() => void ask()}>
        {t('genStream.notifyAsk.button')}
      </Button>
    </div>
  );
}
