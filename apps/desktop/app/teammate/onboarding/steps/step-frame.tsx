// The frame of all steps: above them the way back and the way out, below them what can be done.
import { ArrowLeft } from 'lucide-react';
import { type ComponentProps, type ReactNode, useId, useState } from 'react';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import '../../../core/kit/dialogs/dialogs.css';
import type { Translate } from '../../../core/words/translate.ts';
import { FootSlot } from './sheet-foot.tsx';
import './step-frame.css';
import { TitleId } from './step-page.tsx';

export interface StepFrameProps extends ComponentProps<'div'> {
  t: Translate;
  step: string;
  /** Null when there is no way back. */
  onBack: (() => void) | null;
  onLater(): void;
}

export function StepFrame({ t, step, onBack, onLater, children, ...frame }: StepFrameProps): ReactNode {
  const [slot, setSlot] = useState<HTMLElement | null>(null);
  const titleId = useId();
  return (
    <div
      {...frame}
      className="qd-sheet tmo-sheet"
      aria-labelledby={titleId}
      data-testid="onboarding"
      data-step={step}
    >
      <div className="tmo-head">
        <div className="tmo-top">
          {onBack && (
            <IconButton label={t('tmo.back')} onClick={onBack}>
              <ArrowLeft size={18} aria-hidden="true" />
            </IconButton>
          )}
          <Button className="tmo-later" testId="onboarding-later" onClick={onLater}>
            {t('tmo.later')}
          </Button>
        </div>
      </div>
      <TitleId value={titleId}>
        <FootSlot value={slot}>
          <div className="tmo-body">{slot && children}</div>
        </FootSlot>
      </TitleId>
      <div ref={setSlot} className="tmo-foot-slot" />
    </div>
  );
}
