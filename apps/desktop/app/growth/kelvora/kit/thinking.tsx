// What the service is at, while it reasons.
import { type ReactNode, useEffect, useState } from 'react';
import '../../../core/kit/controls/controls.css';
import './surfaces.css';

const STAGE_MS = 9000;

/** One stage after the other; the last one stays. Other stages begin anew. */
export function Thinking({ stages }: { stages: readonly string[] }): ReactNode {
  return (
    <p className="kl-light-thinking" role="status">
      <i className="ds-spinner" aria-hidden="true" />
      <Stage key={stages.join('\n')} stages={stages} />
    </p>
  );
}

function Stage({ stages }: { stages: readonly string[] }): ReactNode {
  const [at, setAt] = useState(0);
  const isLast = at >= stages.length - 1;
  useEffect(() => {
    if (isLast) return;
    const timer = setTimeout(() => setAt(at + 1), STAGE_MS);
    return () => clearTimeout(timer);
  }, [at, isLast]);
  return `${stages[at] || 'Working'}…`;
}
