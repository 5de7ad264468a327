// Everything that the sheets over the teammate's screen are given, in one value.
import { useMemo } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import { createStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { sayInScreen } from '../../thread/screen/use-thread-env.ts';
import { useTeammateTeams } from '../teams/use-teammate-teams.ts';
import { sheetStack } from './sheet-stack.ts';
import type { StepContext } from './step-context.ts';
import { useAlerts } from './use-alerts.ts';
import { useOwnDevices } from './use-own-devices.ts';

/** The same for pieces that stand elsewhere on the screen, such as the rail's. Null before the screen is there. */
export const stepContext = createStore<StepContext | null>(null);

export function useTeammateStandalone({ tm, host, conn }: LayerProps): StepContext {
  const { t, locale } = useTranslation();
  const devices = useOwnDevices(tm, host);
  const alerts = useAlerts();
  const teams = useTeammateTeams(tm, { t, say: sayInScreen });
  const sa = useMemo(() => ({ ...teams, ...devices, ...alerts }), [teams, devices, alerts]);
  return useMemo(() => {
    const { go, back, replace, close } = sheetStack;
    return {
      t,
      locale,
      tm,
      host,
      sa,
      conn,
      say: sayInScreen,
      go,
      back,
      replace,
      close,
      onComputer: host.caps.searchesHere,
      isPhone: isNativeShell(),
      alone: isLocalContext(),
    };
  }, [t, locale, tm, host, sa, conn]);
}
