// A whole window that says one thing, and what can be done about it. The shell shows it in place of the app.
import { type ReactNode, useId } from 'react';
import './notice-screen.css';

export interface NoticeScreenProps {
  icon: ReactNode;
  title: string;
  /** What it means for the person. */
  children?: ReactNode;
  /** Buttons, the one to press first. */
  actions?: ReactNode;
  testId: string;
}

export function NoticeScreen({ icon, title, children, actions, testId }: NoticeScreenProps): ReactNode {
  const titleId = useId();
  return (
    <main className="ns-screen" aria-labelledby={titleId} data-testid={testId}>
      <span className="ns-icon" aria-hidden="true">
        {icon}
      </span>
      <h1 id={titleId}>{title}</h1>
      {children}
      {actions && <div className="ns-actions">{actions}</div>}
    </main>
  );
}
