// The panel of a document tool, beside the page; on a phone, below it.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import './tool-panel.css';

export function ToolPanel(props: {
  title: string;
  testId: string;
  onClose(): void;
  children: ReactNode;
}): ReactNode {
  const { title, testId, onClose, children } = props;
  const { t } = useTranslation();
  useKeyboardReturn();
  return (
    <aside
      className="tlp"
      aria-label={title}
      data-testid={testId}
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || event.defaultPrevented) return;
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
      <div className="tlp-body">{children}</div>
    </aside>
  );
}
