// The frame of one section of the hub: its heading, what can be done with it, and its content.
import type { ReactNode } from 'react';
import { enter } from '../../core/kit/skeletons/skeleton.tsx';

export interface HubSectionProps {
  title: string;
  subtitle?: string;
  testid: string;
  /** Its place in the entrance of the page. One without comes up when it is scrolled to. */
  enterIndex?: number;
  action?: ReactNode;
  children: ReactNode;
}

export function HubSection({
  title,
  subtitle,
  testid,
  enterIndex,
  action,
  children,
}: HubSectionProps): ReactNode {
  const entrance = enterIndex === undefined ? { className: 'hub-section' } : enter(enterIndex, 'hub-section');
  return (
    <section
      aria-label={title}
      data-testid={testid}
      data-reveal={enterIndex === undefined ? '' : undefined}
      {...entrance}
    >
      <header className="hub-section-head">
        <h2>{title}</h2>
        {subtitle && <p>{subtitle}</p>}
        {action && <div className="hub-section-action">{action}</div>}
      </header>
      {children}
    </section>
  );
}
