// A small dialog with a drawing: something has happened, and the person says how to go on.
import type { ReactNode } from 'react';
import { QuietDialog } from './quiet-dialog.tsx';

export interface ToolSheetProps {
  title: string;
  testId?: string;
  /** In pixels. */
  width?: number;
  onClose(): void;
  /** An icon in the colour of the text. */
  art: ReactNode;
  lede: ReactNode;
  /** The buttons; the one with `data-autofocus` has the focus first. */
  footEnd: ReactNode;
}

export function ToolSheet({ art, lede, footEnd, ...dialog }: ToolSheetProps): ReactNode {
  return (
    <QuietDialog {...dialog} footer={footEnd}>
      <div className="qd-told">
        <span className="qd-art" aria-hidden="true">
          {art}
        </span>
        <p>{lede}</p>
      </div>
    </QuietDialog>
  );
}
