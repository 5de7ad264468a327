import type { ReactNode } from 'react';
import './portal-parts.css';

export interface PortalNoteProps {
  tone?: 'warn';
  title: string;
  /** Often staff's own words. */
  children?: ReactNode;
  action?: ReactNode;
}

/** Something that somebody has to know before all else. */
export function PortalNote({ tone, title, children, action }: PortalNoteProps): ReactNode {
  return (
    <aside className="pk-notice" data-tone={tone}>
      <strong dir="auto">{title}</strong>
      {children && <p dir="auto">{children}</p>}
      {action}
    </aside>
  );
}
