// Says in a panel or a list that there is nothing yet. A whole place has an `EmptyState`.
import type { ReactNode } from 'react';
import './empty-note.css';

export interface EmptyNoteProps {
  icon?: ReactNode;
  title?: string;
  className?: string;
  /** An "alert" when it tells of a failure. */
  role?: 'alert';
  /** Under the words, such as a way to try again. */
  action?: ReactNode;
  children?: ReactNode;
}

export function EmptyNote({ icon, title, className = '', role, action, children }: EmptyNoteProps): ReactNode {
  return (
    <div className={`ds-empty-note ${className}`.trim()} role={role}>
      {icon}
      {title && <strong>{title}</strong>}
      {children && <p>{children}</p>}
      {action}
    </div>
  );
}
