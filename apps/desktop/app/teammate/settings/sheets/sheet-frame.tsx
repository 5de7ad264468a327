// The frame of the sheets that take turns in one place: each step slides in over the one from which it was opened.
import { ArrowLeft, X } from 'lucide-react';
import { type CSSProperties, type ReactNode, useRef } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import '../../../core/kit/dialogs/dialogs.css';
import { OnScreen } from '../../on-screen.tsx';
import { useSheetFocus } from './sheet-focus.ts';
import './sheet-frame.css';
import { useStepPlace } from './step-place.ts';
import { useVeil } from './veil.ts';

export interface SheetFrameProps {
  title: string;
  onClose(): void;
  /** Leads to the step below. */
  onBack?: (() => void) | undefined;
  backLabel: string;
  closeLabel: string;
  /** Names what is shown; another one is drawn anew. */
  stepKey: string;
  /** 1 comes from the end of the line, -1 from its beginning. */
  dir: 1 | -1;
  wide?: boolean | undefined;
  /** It holds the person's settings. */
  you?: boolean | undefined;
  /** It holds a step that looks as the person's settings do. */
  youStep?: boolean | undefined;
  /** The id of a heading in the content that takes the title's place. */
  labelledBy?: string | undefined;
  foot?: ReactNode;
  testId?: string;
  children: ReactNode;
}

/** A menu that is open in the frame closes first, when it hears this. */
export const CLOSE_MENU_EVENT = 'tsa:close-menu';
const MENU = '.tsa-menu';

export function SheetFrame(props: SheetFrameProps): ReactNode {
  return (
    <OnScreen>
      <Frame {...props} />
    </OnScreen>
  );
}

function Frame(props: SheetFrameProps): ReactNode {
  const { title, onClose, onBack, stepKey, dir, wide, you, youStep, labelledBy, foot, children } = props;
  const box = useRef<HTMLDivElement>(null);
  const unlessMenu = (act: () => void) => (): void => {
    if (box.current?.querySelector(MENU)) window.dispatchEvent(new Event(CLOSE_MENU_EVENT));
    else act();
  };
  useSheetFocus(box, unlessMenu(onBack ?? onClose));
  const step = useStepPlace(box, stepKey, dir);
  return (
    <div className="qd-veil" {...useVeil(unlessMenu(onClose))}>
      <div
        ref={box}
        className="qd-sheet tt-sheet tt-frame"
        role="dialog"
        aria-modal="true"
        aria-label={labelledBy ? undefined : title}
        aria-labelledby={labelledBy}
        tabIndex={-1}
        data-testid={props.testId}
        data-you={you || youStep || undefined}
        style={{ '--qd-width': you || youStep || wide ? '640px' : '460px' } as CSSProperties}
      >
        <span className="tt-frame-grab" aria-hidden="true" />
        <div className="qd-head">
          {onBack && (
            <IconButton className="tt-frame-back" label={props.backLabel} onClick={onBack}>
              <ArrowLeft size={18} aria-hidden="true" />
            </IconButton>
          )}
          <h2 className="qd-title" dir="auto">
            {!labelledBy && title}
          </h2>
          <IconButton label={props.closeLabel} onClick={() => onClose()}>
            <X size={18} aria-hidden="true" />
          </IconButton>
        </div>
        <div
          key={stepKey}
          ref={step}
          className="qd-body tt-frame-step"
          style={{ '--dir': dir } as CSSProperties}
        >
          {children}
        </div>
        {foot}
      </div>
    </div>
  );
}
