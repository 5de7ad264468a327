// A sheet over the board, for one record. A closed one keeps what was typed into it.
import { type ReactNode, useRef } from 'react';
import { useDialogA11y } from '../../../core/kit/dialogs/dialog-a11y.ts';
import { useHasMore } from './has-more.ts';
import './surfaces.css';

export interface DrawerProps {
  open: boolean;
  /** What it shows, in a word or two. */
  eyebrow: ReactNode;
  onClose(): void;
  children: ReactNode;
  foot: ReactNode;
}

export function Drawer({ open, eyebrow, onClose, children, foot }: DrawerProps): ReactNode {
  const sheet = useRef<HTMLDivElement>(null);
  const [body, hasMore] = useHasMore(open);
  const firstField = {
    get current() {
      return body.current?.querySelector<HTMLElement>('input, textarea, select') ?? null;
    },
  };
  useDialogA11y(sheet, { onClose, initialFocusRef: firstField, enabled: open });
  return (
    <div className="kl-light-drawer" data-open={open || undefined} inert={!open} aria-hidden={!open}>
      <div className="kl-light-dim" onClick={onClose} />
      <div ref={sheet} role="dialog" aria-modal={open} aria-label="Detail" tabIndex={-1}>
        <header>
          {eyebrow}
          <span className="kl-light-spacer" />
          <button type="button" className="kl-light-close" aria-label="Close" onClick={onClose}>
            ✕
          </button>
        </header>
        <div ref={body} className={`kl-light-body${hasMore ? ' kl-light-hasmore' : ''}`}>
          {children}
        </div>
        <footer>{foot}</footer>
      </div>
    </div>
  );
}

/** What a drawer showed when it was last open, which it goes on showing while it slides away. */
export function useLastShown<Value>(isOpen: boolean, value: Value): Value {
  const last = useRef(value);
  if (isOpen) last.current = value;
  return last.current;
}
