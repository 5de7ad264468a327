// The place in which answers are shown: over the workspace, where Escape closes it, or docked in a place of its own.
import { type ReactNode, useEffect, useRef } from 'react';
import { holdKeyboard } from '../../core/kit/dialogs/dialog-a11y.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './publish-analytics.css';

export interface ResponsesFrameProps {
  isDocked?: boolean;
  onClose(): void;
  children: ReactNode;
}

export function ResponsesFrame({ isDocked, onClose, children }: ResponsesFrameProps): ReactNode {
  const { t } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  const close = useRef(onClose);
  close.current = onClose;
  useEffect(() => {
    if (!isDocked && frame.current) return holdKeyboard(frame.current, { onClose: () => close.current() });
  }, [isDocked]);
  const meaning = isDocked ? {} : { role: 'dialog', 'aria-modal': true, 'aria-label': t('publish.responses') };
  return (
    <div
      ref={frame}
      className="resp-screen"
      data-docked={isDocked || undefined}
      data-testid="responses"
      {...meaning}
    >
      {children}
    </div>
  );
}
