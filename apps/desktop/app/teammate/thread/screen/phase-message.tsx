// Why there are no threads to show, and what the person can do about it.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { ModelPhase } from '../../model/model-state.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { StateMessage } from './state-message.tsx';

export type SilentPhase = Exclude<ModelPhase, 'loading' | 'ready'>;

interface Props {
  phase: SilentPhase;
  tm: TeammateModel;
  host: TeammateHost;
  /** Absent where there is nothing to go back to. */
  onClose?: () => void;
}

/** Signed out here, the device can take part again; elsewhere, another look may help; and some things only others can change. */
const WAYS: Record<SilentPhase, 'setUp' | 'again' | 'back'> = {
  'signed-out': 'setUp',
  wiped: 'setUp',
  error: 'again',
  'too-many': 'again',
  'no-space': 'back',
  disabled: 'back',
  storage: 'back',
  off: 'back',
};

export function PhaseMessage({ phase, tm, host, onClose }: Props): ReactNode {
  const { t } = useTranslation();
  const { workspaces } = tm.state;
  const team = workspaces.find(({ enabled }) => !enabled)?.name ?? '';
  const way = WAYS[phase];
  const act = {
    async setUp() {
      await host.setUpDeviceAgain?.();
      await tm.actions.refresh();
    },
    again: tm.actions.refresh,
    back: onClose,
  }[way];
  return (
    <StateMessage
      title={t(`teammate.thread.state.${phase}`)}
      line={t(`teammate.thread.state.${phase}.line`, { team })}
      testId={phase}
      report={phase === 'error' ? 'start' : undefined}
      {...(act && { action: { label: t(`teammate.thread.state.way.${way}`), onClick: () => void act() } })}
    />
  );
}
