// What stands in a file's place until it is read, or because it can't be.
import type { ReactNode } from 'react';

export function PeekWaits({ failure }: { failure: string | null }): ReactNode {
  if (failure === null) return <span className="tk-waits ds-spinner" aria-hidden="true" />;
  return (
    <p className="tk-waits" role="alert">
      {failure}
    </p>
  );
}
