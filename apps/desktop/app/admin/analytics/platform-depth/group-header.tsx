// A group of panels over one answer: its heading, then the panels, or why there are none.
import type { ReactNode } from 'react';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import './platform-depth.css';
import type { Panel } from './use-panel.ts';

export interface GroupHeaderProps<Payload> {
  title: string;
  subtitle: string;
  panel: Panel<Payload>;
  /**
   * Called once there is a payload, so the panels needn't deal with undefined.
   */
  children(data: Payload): ReactNode;
}

export function GroupHeader<Payload>({
  title,
  subtitle,
  panel,
  children,
}: GroupHeaderProps<Payload>): ReactNode {
  // The first load shows the skeleton; a later one keeps the old panels and marks them with
  // data-old. After a failure usePanel gives no data, so the alert stands alone until a retry,
  // when the skeleton can show again.
  const { data, error, loading } = panel;
  return (
    <section className="pd-group" aria-label={title}>
      <header>
        <h2>{title}</h2>
        <p>{subtitle}</p>
      </header>
      {error && (
        <p className="pd-note" role="alert">
          {error}
        </p>
      )}
      {loading && !data && <Skeleton h={320} r={10} />}
      {data && (
        <div className="sh-cards" data-old={loading || undefined} aria-busy={loading}>
          {children(data)}
        </div>
      )}
    </section>
  );
}
