// Says whether others may ask for what is shared here, and pauses it.
import type { ReactNode } from 'react';
import { errorWords } from '../stack/error-words.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';

export function SharePin({ ctx: { t, tm, host, say, alone } }: { ctx: StepContext }): ReactNode {
  const { paused } = tm.state;
  const { setPaused } = tm.actions;
  // There is no row where the host can't share folders or the actions offer no `setPaused`.
  if (!host.caps.shareFolders || !setPaused) return null;
  // The switch shows sharing while the state holds pausing, so both directions are turned round:
  // switching off calls `setPaused(true)`. The title changes with the state, but `label` stays the
  // same.
  return (
    <SwitchRow
      title={t(paused ? 'teammate.main.you.sharingPaused' : 'teammate.main.you.sharingOn')}
      sub={!alone && t(paused ? 'teammate.main.you.pausedLine' : 'teammate.main.you.onLine')}
      label={t('teammate.main.you.sharingOn')}
      act="pause"
      isOn={!paused}
      onChange={(on) => setPaused(!on)}
      onFailure={(error) => say(errorWords(t, error))}
    />
  );
}
