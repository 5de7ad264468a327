// Holds the place while an offer is opened.
import type { ReactNode } from 'react';
import type { DockProps } from './pieces/dock-props.ts';
import './pieces/docks.css';

/**
 * The bars have no text, so the label and aria-busy speak for them. When isNew is false, data-new
 * becomes undefined and is left out; React would write a plain false as "false".
 */
export function LoadingDock({ isNew, env }: Pick<DockProps, 'isNew' | 'env'>): ReactNode {
  return (
    <section
      className="tt-dock"
      aria-busy="true"
      aria-label={env.t('teammate.thread.opening')}
      data-new={isNew || undefined}
    >
      <div className="tt-dock-body tt-waits">
        <span data-bar="title" />
        <span data-bar="line" />
        <span data-bar="block" />
      </div>
    </section>
  );
}
