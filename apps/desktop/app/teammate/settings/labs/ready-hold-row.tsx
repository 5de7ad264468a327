// Whether this computer keeps copies of folders ready for others.
import type { ReactNode } from 'react';
import {
  type ReadyService,
  useLabsOffStopsReady,
  useReadyState,
} from '../../thread/computers/use-ready-state.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';
import { useLabs } from './labs-flags.ts';
import { labsLine } from './labs-line.ts';

export interface ReadyHoldRowProps extends Pick<StepContext, 't' | 'say'> {
  ready: ReadyService;
}

export function ReadyHoldRow({ t, say, ready }: ReadyHoldRowProps): ReactNode {
  const { state, reload } = useReadyState(ready);
  const isInTrial = useLabs('readyCopy');
  // Stands before the early return because hooks must run on every render, and because this one
  // has to hear that the flag is off just when no row is drawn.
  useLabsOffStopsReady(ready, isInTrial, state, reload);
  if (!state || !isInTrial) return null;
  return (
    <SwitchRow
      title={t('teammate.labs.readyHold')}
      sub={labsLine(t, t('teammate.labs.readyHoldLine'))}
      act="labs-readyHold"
      isOn={state.holding}
      onChange={async (on) => {
        // Reads the state again after the write, since the switch shows state.holding and not what
        // was asked for. If setHolding throws, nothing is reloaded.
        await ready.setHolding(on);
        await reload();
      }}
      onFailure={() => say(t('teammate.settings.saveFailed'))}
    />
  );
}
