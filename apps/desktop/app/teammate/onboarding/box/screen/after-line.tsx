// What closes a result: how soon it was found, and the ways on.
import type { ReactNode, Ref } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { formatNumber } from '../../../../core/words/figures.ts';
import type { Translate } from '../../../../core/words/translate.ts';

export interface AfterLineProps {
  ref: Ref<HTMLDivElement>;
  t: Translate;
  locale: string;
  /**
   * The line stays in the document when false, but inert keeps its buttons from being clicked or
   * focused, and undefined drops data-on altogether.
   */
  isShown: boolean;
  /**
   * Null takes the same wording as a slow find, without a number.
   */
  seconds: number | null;
  canAddDevices: boolean;
  /**
   * Called without an argument by the closing button. Both buttons wrap the call, so the click
   * event never arrives as then.
   */
  onDone(then?: 'devices'): void;
}

/** Later, they say nothing about the search. */
const MOST_SECONDS = 120;

export function AfterLine(props: AfterLineProps): ReactNode {
  const { ref, t, locale, isShown, seconds, canAddDevices, onDone } = props;
  // 0.3 is shown as 1, and 119.6 still counts as soon and is shown as 120; from 120 on no number
  // is given.
  const isSoon = seconds !== null && seconds < MOST_SECONDS;
  return (
    <div ref={ref} className="tmb-after" data-on={isShown || undefined} inert={!isShown}>
      <p>
        {isSoon
          ? t('tmo.box.after', { n: formatNumber(Math.max(1, Math.round(seconds)), locale) })
          : t('tmo.box.afterLong')}
      </p>
      <div>
        {canAddDevices && (
          <Button look="outline" onClick={() => onDone('devices')} testId="first-box-devices">
            {t('tmo.box.devices')}
          </Button>
        )}
        <Button look="primary" onClick={() => onDone()} testId="first-box-done">
          {t('tmo.box.done')}
        </Button>
      </div>
    </div>
  );
}
