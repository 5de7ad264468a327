// What closes a result: how soon it was found, and the ways on.
import type { ReactNode, Ref } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { formatNumber } from '../../../../core/words/figures.ts';
import type { Ot } from '../../words.ts';

export interface AfterLineProps {
  ref: Ref<HTMLDivElement>;
  ot: Ot;
  locale: string;
  isShown: boolean;
  seconds: number | null;
  canAddDevices: boolean;
  onDone(then?: 'devices'): void;
}

/** Later, they say nothing about the search. */
const MOST_SECONDS = 120;

export function AfterLine(props: AfterLineProps): ReactNode {
  const { ref, ot, locale, isShown, seconds, canAddDevices, onDone } = props;
  const isSoon = seconds !== null && seconds < MOST_SECONDS;
  return (
    <div ref={ref} className="tmb-after" data-on={isShown || undefined} inert={!isShown}>
      <p>
        {isSoon
          ? ot('tmo.box.after', { n: formatNumber(Math.max(1, Math.round(seconds)), locale) })
          : ot('tmo.box.afterLong')}
      </p>
      <div>
        {canAddDevices && (
          <Button look="outline" onClick={() => onDone('devices')} testId="first-box-devices">
            {ot('tmo.box.devices')}
          </Button>
        )}
        <Button look="primary" onClick={() => onDone()} testId="first-box-done">
          {ot('tmo.box.done')}
        </Button>
      </div>
    </div>
  );
}
