// A modal sheet over the teammate's screen. Several may lie one above the other.
import { X } from 'lucide-react';
import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import '../../../core/kit/dialogs/dialogs.css';
import { useTranslation } from '../../../core/words/provider.tsx';
import { OnScreen } from '../../on-screen.tsx';
import { useSheetFocus } from './sheet-focus.ts';
import './sheet.css';
import { useVeil } from './veil.ts';

export interface SheetProps {
  title: string;
  /** A line that says what it is about. */
  lede?: ReactNode;
  /**
   * Only asks for it: the sheet stays until its owner stops rendering it.
   */
  onClose(): void;
  wide?: boolean;
  testId?: string;
  children?: ReactNode;
}

/**
 * The ref and the hooks sit in Frame, a child of OnScreen, so they run only once OnScreen has
 * rendered it.
 */
export function Sheet(props: SheetProps): ReactNode {
  return (
    <OnScreen>
      <Frame {...props} />
    </OnScreen>
  );
}

/**
 * The veil's handlers compare target with currentTarget, so a further element between the veil and
 * the sheet would count as inside, and a press on it wouldn't close.
 */
function Frame({ title, lede, onClose, wide, testId, children }: SheetProps): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  // Stands before the effect below: effects of one kind run in the order of their hooks, so the
  // marked field takes the focus after what this hook's effects did on mount.
  useSheetFocus(box, onClose);
  // Whoever opens a form goes on typing.
  useEffect(() => box.current?.querySelector<HTMLElement>('[data-autofocus]')?.focus(), []);
  const { t } = useTranslation();
  return (
    <div className="qd-veil" {...useVeil(onClose)}>
      <div
        ref={box}
        className="qd-sheet tt-sheet"
        role="dialog"
        aria-modal="true"
        aria-label={title}
        tabIndex={-1}
        data-testid={testId}
        style={{ '--qd-width': wide ? '640px' : '440px' } as CSSProperties}
      >
        <div className="qd-head">
          <h2 className="qd-title" id="tt-sheet-title">
            {title}
          </h2>
          <IconButton label="×" title={t('common.close')} onClick={onClose}>
            <X size={18} aria-hidden="true" />
          </IconButton>
        </div>
        {lede && <p className="qd-lede">{lede}</p>}
        <div className="qd-body">{children}</div>
      </div>
    </div>
  );
}
