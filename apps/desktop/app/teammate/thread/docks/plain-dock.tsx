// An ask whose offer can't be read on this device.
import { type ReactNode, useId } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { receiverName } from './choose/receiver.ts';
import type { DockProps } from './pieces/dock-props.ts';
import { Shell } from './pieces/shell.tsx';
import { useDecision } from './pieces/use-decision.ts';

/**
 * Offers a single way out, to decline, as there are no rows to choose from. The ask stays named by
 * its receiver in the heading, which also labels the shell.
 */
export function PlainDock(props: DockProps): ReactNode {
  const { r, env, isNew } = props;
  const { t, tm } = env;
  const labelId = useId();
  const { decide, isBusy, leaving } = useDecision(props);
  // `useDecision` runs the step given as `tell`; the button's busy state and the shell's leaving
  // come from that same hook, so `tm.actions.decide` should not be called around it.
  const decline = (): Promise<void> =>
    decide({
      decision: 'decline',
      tell: () => tm.actions.decide(r, 'decline'),
      silentlyStale: true,
      log: '[teammate-decide] decline failed',
    });
  // An ask without an entry in `offers` counts as not failed and gets the text about another
  // device. Only the text differs: declining works the same in both cases.
  const hasFailed = tm.state.offers[r.target.id]?.state === 'failed';
  return (
    <Shell
      isNew={isNew}
      leaving={leaving}
      labelId={labelId}
      target={r.target.id}
      foot={
        <>
          <span className="tt-space" />
          <Button busy={isBusy} onClick={() => void decline()}>
            {t('teammate.thread.dontSend')}
          </Button>
        </>
      }
    >
      <h2 id={labelId}>{t('teammate.thread.whichOneQ', { name: receiverName(r, env) })}</h2>
      <p className="tt-lede">
        {t(hasFailed ? 'teammate.requests.offerFailed' : 'teammate.requests.otherDevice')}
      </p>
    </Shell>
  );
}
