// The rows of the inspector.
import type { ReactNode } from 'react';
import '../rows.css';

/**
 * These rows hold no state: what they show and whether they are on comes from the caller, and a
 * press goes back through a callback. Signs and arrows are hidden from screen readers, so the text
 * beside them must say enough. A count of 0 in a heading is shown; only a missing one is left out.
 */
export function SectionHead({ title, count }: { title: string; count?: number }): ReactNode {
  return (
    <h3 className="kl-light-section">
      {title}
      {count !== undefined && <small>{count}</small>}
    </h3>
  );
}

export interface KVProps {
  k: string;
  v: ReactNode;
  /** The value may take several lines. */
  wrap?: boolean;
}

/**
 * A false wrap becomes undefined, so that the attribute is absent and not written as "false".
 */
export function KV({ k, v, wrap }: KVProps): ReactNode {
  return (
    <p className="kl-light-kv" data-wrap={wrap || undefined}>
      <span>{k}</span>
      <span>{v}</span>
    </p>
  );
}

export function Bullet({ icon, children }: { icon: ReactNode; children: ReactNode }): ReactNode {
  return (
    <p className="kl-light-bullet">
      <i aria-hidden="true">{icon}</i>
      <span>{children}</span>
    </p>
  );
}

export interface LinkRowProps {
  lead: ReactNode;
  title: string;
  onClick(): void;
}

export function LinkRow({ lead, title, onClick }: LinkRowProps): ReactNode {
  return (
    <button type="button" className="kl-light-link" onClick={onClick}>
      <span>{lead}</span>
      <span className="kl-light-title">{title}</span>
      <i aria-hidden="true">→</i>
    </button>
  );
}

export interface OpenerProps {
  title: string;
  on: boolean;
  onOpen(): void;
}

/** Its reading opens in the work column. */
export function Opener({ title, on, onOpen }: OpenerProps): ReactNode {
  // The same flag sets the look and aria-expanded, so the two stay in step.
  return (
    <button
      type="button"
      className={`kl-light-opener${on ? ' kl-light-on' : ''}`}
      aria-expanded={on}
      onClick={onOpen}
    >
      <span>{title}</span>
      <i aria-hidden="true">→</i>
    </button>
  );
}
