// The panel of a document tool, beside the page; on a phone, below it.
import { X } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { useKeyboardInside } from './keyboard-inside.ts';
import './tool-panel.css';

export function ToolPanel(props: {
  title: string;
  testId: string;
  /**
   * Names what it holds: opened by key, it has the keyboard, and keeps it while that changes. Without it, what it holds looks
   * after that.
   */
  state?: string;
  onClose(): void;
  children: ReactNode;
}): ReactNode {
  const { title, testId, state, onClose, children } = props;
  const body = useRef<HTMLDivElement>(null);
  const { t } = useTranslation();
  useKeyboardReturn();
  useKeyboardInside(body, state ?? '', state !== undefined);
  return (
    <aside
      className="tlp"
      aria-label={title}
      data-testid={testId}
      // Whoever works it by mouse goes on writing in between.
      onMouseDown={(event) => (event.target as Element).closest('button') && event.preventDefault()}
      onKeyDown={(event) => {
        if (keyOf(event) !== 'Escape' || event.defaultPrevented) return;
        event.preventDefault();
        onClose();
      }}
    >
      <header>
        <h2>{title}</h2>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={18} aria-hidden="true" />
        </IconButton>
      </header>
      <div ref={body} className="tlp-body" tabIndex={-1}>
        {children}
      </div>
    </aside>
  );
}
