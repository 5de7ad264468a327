// A notice above what the person decides and types: what it is about, and what can be done.
import type { ReactNode } from 'react';
import './notices.css';

export interface NoteProps {
  icon: ReactNode;
  title: ReactNode;
  children?: ReactNode;
  /** The buttons. */
  ways: ReactNode;
  isWarning?: boolean;
  testId: string;
}

export function Note({ icon, title, children, ways, isWarning, testId }: NoteProps): ReactNode {
  return (
    <div className="tn-note" role="status" data-warning={isWarning || undefined} data-testid={testId}>
      <span className="tn-icon" aria-hidden="true">
        {icon}
      </span>
      <div className="tn-words">
        <strong>{title}</strong>
        {children}
      </div>
      <div className="tn-ways">{ways}</div>
    </div>
  );
}
