// The person's other devices, once this one is set up.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import { SheetFoot } from '../sheet-foot.tsx';

export interface DevicesStepProps {
  t: Translate;
  /** Draws the panel by which a device joins; it says when one has. */
  panel(onAdded: () => void): ReactNode;
  /** Whether a device was added. */
  onDone(added: boolean): void;
}

export function DevicesStep({ t, panel, onDone }: DevicesStepProps): ReactNode {
  const [isAdded, setAdded] = useState(false);
  const next = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (isAdded) next.current?.focus();
  }, [isAdded]);
  return (
    <>
      {panel(() => setAdded(true))}
      <SheetFoot>
        <p className="tmo-note">{t('tmo.devices.note')}</p>
        {isAdded ? (
          <Button ref={next} look="primary" onClick={() => onDone(true)}>
            {t('tmo.devices.next')}
          </Button>
        ) : (
          <Button onClick={() => onDone(false)}>{t('tmo.devices.skip')}</Button>
        )}
      </SheetFoot>
    </>
  );
}
