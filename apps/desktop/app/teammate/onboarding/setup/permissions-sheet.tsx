// What the system should allow, asked for whenever the person likes.
import { type ReactNode, useRef } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { OnScreen } from '../../on-screen.tsx';
import { useSheetFocus } from '../../settings/sheets/sheet-focus.ts';
import { useVeil } from '../../settings/sheets/veil.ts';
import { useSheetFit } from '../sheet-room/use-sheet-fit.ts';
import { AllowStep } from '../steps/allow/allow-step.tsx';
import { StepFrame } from '../steps/step-frame.tsx';
import { StepTitle } from '../steps/step-page.tsx';
import type { PermBridge } from './perm-bridge.ts';

export interface PermissionsSheetProps {
  t: Translate;
  onClose(): void;
  bridge?: PermBridge;
}

/**
 * The hooks sit in a component of their own inside OnScreen, so they start and end with the
 * sheet's content.
 */
export function PermissionsSheet(props: PermissionsSheetProps): ReactNode {
  return (
    <OnScreen>
      <Sheet {...props} />
    </OnScreen>
  );
}

/**
 * Each way out ends in the same `onClose`: the focus hook, the veil, the frame's "later" and the
 * end of the step. The owner must stop rendering the sheet there, since it holds no open state
 * itself.
 */
function Sheet({ t, onClose, bridge }: PermissionsSheetProps): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  useSheetFocus(box, onClose);
  // Needs the frame to be rendered from the first commit on: the effect reads `box` once, and
  // would add no focus listener if it were still empty. Unmounting gives the viewport variables
  // back.
  useSheetFit(box);
  return (
    <div className="qd-veil" {...useVeil(onClose)}>
      <StepFrame
        ref={box}
        role="dialog"
        aria-modal="true"
        tabIndex={-1}
        t={t}
        step="permissions"
        onBack={null}
        onLater={onClose}
      >
        <StepTitle>{t('tmo.perm2.title')}</StepTitle>
        <p className="tmo-line">{t('tmo.perm2.ledeLater')}</p>
        <AllowStep t={t} where="later" onEnd={onClose} {...(bridge && { bridge })} />
      </StepFrame>
    </div>
  );
}
