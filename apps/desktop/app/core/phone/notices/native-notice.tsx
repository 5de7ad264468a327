// A notice over the whole phone program that only goes away when what it asks for has been done.
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { holdQuietModal } from '../../kit/dialogs/quiet-modal.ts';
import './native-notice.css';

export interface NativeNoticeProps {
  icon: ReactNode;
  title: string;
  body: string;
  /** Buttons, the one to press first. */
  actions?: ReactNode;
  testId: string;
}

export function NativeNotice({ icon, title, body, actions, testId }: NativeNoticeProps): ReactNode {
  const [titleId, bodyId] = [useId(), useId()];
  const frame = useRef<HTMLDivElement>(null);
  useEffect(holdQuietModal, []);
  useEffect(() => frame.current?.focus(), []);
  return (
    <div
      ref={frame}
      className="nn-screen"
      role="alertdialog"
      aria-modal="true"
      aria-labelledby={titleId}
      aria-describedby={bodyId}
      tabIndex={-1}
      data-testid={testId}
    >
      <span className="nn-mark" aria-hidden="true">
        {icon}
      </span>
      <h1 id={titleId}>{title}</h1>
      <p id={bodyId}>{body}</p>
      {actions && <div className="nn-actions">{actions}</div>}
    </div>
  );
}
