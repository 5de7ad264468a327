// In a narrow window the conversations come in from the side.
import { type ReactNode, useRef } from 'react';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export function ThreadDrawer({ onClose, children }: { onClose(): void; children: ReactNode }): ReactNode {
  const { t } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  // The first focus goes to the frame itself and not to a button in it. A div can take it because
  // of the `tabIndex` of -1 below.
  useDialogA11y(frame, { onClose, initialFocusRef: frame });
  // Presses inside the drawer bubble up to the veil too. Comparing target and currentTarget lets
  // just those on the bare veil close it.
  return (
    <div
      className="cht-drawer-veil"
      onPointerDown={(event) => event.target === event.currentTarget && onClose()}
    >
      <div
        ref={frame}
        className="cht-drawer"
        role="dialog"
        aria-modal="true"
        aria-label={t('chat.threads.label')}
        tabIndex={-1}
      >
        {children}
      </div>
    </div>
  );
}
