// A long text that was opened from the rail, in the work column.
import type { ReactNode } from 'react';
import { useHasMore } from './has-more.ts';
import './surfaces.css';

export interface ReadingSurfaceProps {
  title: string;
  onClose(): void;
  children: ReactNode;
}

export function ReadingSurface({ title, onClose, children }: ReadingSurfaceProps): ReactNode {
  const [ref, hasMore] = useHasMore(title);
  return (
    <section className="kl-light-reading" aria-label={title}>
      <header>
        <h2>{title}</h2>
        <button type="button" className="kl-light-close" aria-label="Close this reading" onClick={onClose}>
          ✕
        </button>
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls can be scrolled by the keyboard. */}
      <div ref={ref} className={`kl-light-body${hasMore ? ' kl-light-hasmore' : ''}`} tabIndex={0}>
        <div>{children}</div>
      </div>
    </section>
  );
}
