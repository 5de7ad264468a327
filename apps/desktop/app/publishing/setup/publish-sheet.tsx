// The frame of every sheet with which something goes on the web: a veil, a headline, what scrolls, and a row of buttons. On
// a narrow screen it stands on the bottom edge.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { createPortal } from 'react-dom';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import '../../core/kit/dialogs/dialogs.css';
import { holdQuietModal } from '../../core/kit/dialogs/quiet-modal.ts';
import { displayFaceMode, STREAM_THEME_CSS, warmStreamFonts } from '../../core/kit/type/stream-theme.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { SETUP_CSS } from './setup-css.ts';
import { useNoShrink } from './use-no-shrink.ts';

export interface PublishSheetProps {
  /** A few words above the headline. */
  over?: ReactNode;
  title: string;
  onClose(): void;
  /** The sheet keeps its height until this changes. */
  resetKey?: unknown;
  testId?: string;
  /** Buttons; one with `data-start` stands apart from the others. */
  footer?: ReactNode;
  children: ReactNode;
}

export function PublishSheet(props: PublishSheetProps): ReactNode {
  const { over, title, onClose, resetKey, testId, footer, children } = props;
  const { t, locale } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  const holdHeight = useNoShrink(resetKey);
  const titleId = useId();
  const close = useRef(onClose);
  close.current = onClose;
  useEffect(warmStreamFonts, []);
  useEffect(holdQuietModal, []);
  useDialogA11y(frame, { onClose: () => close.current(), initialFocusRef: frame });
  useEffect(() => {
    // The button that was pressed is gone, and what it has done stands in the headline.
    if (document.activeElement === document.body) frame.current?.focus();
  });

  return createPortal(
    <div
      className="ps-veil gss-root"
      data-display={displayFaceMode(locale)}
      onPointerDown={(event) => event.target === event.currentTarget && close.current()}
    >
      <style>{STREAM_THEME_CSS + SETUP_CSS}</style>
      <div
        ref={(element) => {
          frame.current = element;
          holdHeight(element);
        }}
        className="ps-sheet"
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        data-testid={testId}
      >
        <div className="ps-head">
          <div>
            {over && <p className="ps-over">{over}</p>}
            <h2 className="gss-head" id={titleId}>
              {title}
            </h2>
          </div>
          <IconButton label={t('common.close')} onClick={onClose}>
            <X size={18} />
          </IconButton>
        </div>
        <div className="ps-body">{children}</div>
        {footer && <div className="ps-foot">{footer}</div>}
      </div>
    </div>,
    document.body,
  );
}
