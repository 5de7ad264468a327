// What stands in place of a figure that isn't there. It is never a 0.
import type { ReactNode } from 'react';
import './platform-depth.css';

function Note({ children }: { children: ReactNode }): ReactNode {
  return <p className="pd-note">{children}</p>;
}

/** For a list that was measured and is empty. */
export const Nothing = ({ what }: { what: string }): ReactNode => (
  <p className="sh-empty">No {what} in this window.</p>
);

/** A part that has come as null. `isNamed`: the service has said itself that it couldn't work it out. */
export function Degraded({ part, isNamed }: { part: string; isNamed: boolean }): ReactNode {
  return (
    <Note>
      {isNamed ? (
        <>
          {part} unavailable — the server named it in <code>degraded</code> because its query failed or timed
          out while its siblings succeeded. This is NOT zero; retry with Refresh.
        </>
      ) : (
        <>
          {part} is null but the server did NOT list it in <code>degraded</code> — the payload is inconsistent
          with the shared contract. Treat it as unavailable (still not zero) and check the server rollup.
        </>
      )}
    </Note>
  );
}

export interface MissingStageProps {
  stage: string;
  label: string;
  isNamed: boolean;
}

/** A rung that no row is there for. */
export function MissingStage({ stage, label, isNamed }: MissingStageProps): ReactNode {
  return (
    <Note>
      {label} (<code>{stage}</code>) — not drawn above.{' '}
      {isNamed ? (
        <>
          Unavailable: the server could not compute this rung (it named <code>stages.{stage}</code> in{' '}
          <code>degraded</code>) and refuses to report it as 0. This is NOT zero; retry with Refresh.
        </>
      ) : (
        <>
          Missing: the payload contains no <code>{stage}</code> rung and did not declare it degraded. That is a
          server/contract bug, not a measurement: do not read the funnel around it.
        </>
      )}
    </Note>
  );
}

export function UnknownStageKeys({ keys }: { keys: readonly string[] }): ReactNode {
  if (keys.length === 0) return null;
  return (
    <Note>
      Unknown stage {keys.length > 1 ? 'keys' : 'key'}: {keys.join(', ')}. The server is reporting a rung this
      console does not render — the funnel below is INCOMPLETE. Add the key to the shared stage vocabulary.
    </Note>
  );
}
