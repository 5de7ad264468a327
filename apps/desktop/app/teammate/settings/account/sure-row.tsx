// Asks in the place of a row whether something is really to go.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Action } from '../../../core/service/use-action.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from '../you/setting-row.tsx';
import './account.css';

export interface SureRowProps {
  ctx: StepContext;
  title: string;
  sub?: string;
  /** The button that does it. */
  go: string;
  action: Action<[]>;
  /** It is done, or was left. */
  onEnd(): void;
  /** What the action asks for meanwhile. */
  children?: ReactNode;
}

export function SureRow({ ctx: { t }, title, sub, go, action, onEnd, children }: SureRowProps): ReactNode {
  const [isTried, setTried] = useState(false);
  const keep = useRef<HTMLButtonElement>(null);
  useEffect(() => keep.current?.focus(), []);
  const ways = (
    <div className="tt-account-sure">
      <Button
        look="danger"
        busy={action.isBusy}
        testId="sure"
        onClick={async () => {
          setTried(true);
          if (await action.run()) onEnd();
        }}
      >
        {go}
      </Button>
      <Button ref={keep} onClick={onEnd}>
        {t('common.cancel')}
      </Button>
      <p role="alert" className="ds-problem">
        {isTried && action.failure}
      </p>
    </div>
  );
  return (
    <>
      <SettingRow stack title={title} sub={sub} control={ways} />
      {children}
    </>
  );
}
