// An ask whose offer can't be read on this device.
import { type ReactNode, useId, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import type { DockProps } from './pieces/dock-props.ts';
import { Shell } from './pieces/shell.tsx';

export function PlainDock({ r, env, isNew, onFold }: DockProps): ReactNode {
  const { t, tm } = env;
  const labelId = useId();
  const [leaving, setLeaving] = useState(false);
  const declining = useAction(
    'teammate-decide',
    async () => {
      setLeaving(true);
      try {
        await tm.actions.decide(r, 'decline');
        env.decided(r.target.id, 'decline');
        onFold(r.target.id);
      } catch (error) {
        setLeaving(false);
        throw error;
      }
    },
    t('teammate.requests.decideFailed'),
    { inNotice: true },
  );
  const hasFailed = tm.state.offers[r.target.id]?.state === 'failed';
  return (
    <Shell
      isNew={isNew}
      leaving={leaving}
      labelId={labelId}
      target={r.target.id}
      foot={
        <Button busy={declining.isBusy} onClick={() => void declining.run()}>
          {t('teammate.thread.dontSend')}
        </Button>
      }
    >
      <h2 id={labelId}>{t('teammate.thread.whichOneQ', { name: r.requester.displayName })}</h2>
      <p>{t(hasFailed ? 'teammate.requests.offerFailed' : 'teammate.requests.otherDevice')}</p>
    </Shell>
  );
}
