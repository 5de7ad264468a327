// The frame of one thing that the answers tell.
import type { ReactNode } from 'react';
import './insights.css';

export interface ModuleCardProps {
  title: string;
  icon?: ReactNode;
  /** At the end of its head. */
  control?: ReactNode;
  badge?: ReactNode;
  meta?: string;
  /** What it comes to, in a sentence. */
  takeaway?: string;
  className?: string;
  children: ReactNode;
}

export function ModuleCard(props: ModuleCardProps): ReactNode {
  const { title, icon, control, badge, meta, takeaway, className = '', children } = props;
  return (
    <section className={`ds-sheet in-card ${className}`.trim()}>
      <header>
        <h2>
          {icon && <span aria-hidden="true">{icon}</span>}
          <span dir="auto">{title}</span>
          {meta && <small>{meta}</small>}
          {badge}
        </h2>
        {control}
      </header>
      {children}
      {takeaway && <p className="in-takeaway">{takeaway}</p>}
    </section>
  );
}
