// The seal of what has reached the top rung.
import type { ReactNode } from 'react';
import './marks.css';

/** `dot`: only the diamond is seen. */
export function Seal({ children, dot }: { children?: ReactNode; dot?: boolean }): ReactNode {
  return (
    <span className="kl-light-seal">
      <i aria-hidden="true">◆</i>
      {dot ? <span className="ds-hidden-text">Kelvora</span> : (children ?? 'KELVORA')}
    </span>
  );
}
