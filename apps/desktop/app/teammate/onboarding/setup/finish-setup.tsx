// The door to a setup that was put off, below the list of threads. It goes once there is nothing left to set up.
import type { ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import '../../summon/panel/entries.css';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import { isRunOpen, remembered } from '../layer/remembered.ts';
import { openOnboarding, setupLeft, useProfileOptions } from '../layer/use-onboard-run.ts';
import './finish-setup.css';
import { useKeptRules } from './use-kept-rules.ts';

export function FinishSetup({ env }: SlotProps): ReactNode {
  useKeptRules();
  const memory = useStore(remembered);
  const isOpen = useStore(isRunOpen);
  const options = useProfileOptions(env);
  const { t } = env;
  const isSetUp = memory?.finished && env.tm.state.folders.length > 0;
  if (!memory || isOpen || isSetUp || !setupLeft(env, memory, options)) return null;
  return (
    <button type="button" className="sm-entry" data-testid="finish-setup" onClick={openOnboarding}>
      <span className="tmo-live" aria-hidden="true" />
      {t('tmo.rail.finish')}
    </button>
  );
}
