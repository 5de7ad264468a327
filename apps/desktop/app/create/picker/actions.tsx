// What the person can do with their choice: in the stream's dock, or at the foot of the gallery.
import type { ReactNode } from 'react';
import { GenStreamDock } from '../composer/gen-stream-dock.tsx';

export function Actions({ embedded, children }: { embedded: boolean; children: ReactNode }): ReactNode {
  return embedded ? (
    <GenStreamDock className="tk-actions" data-testid="template-kit-actions">
      {children}
    </GenStreamDock>
  ) : (
    <div className="tk-actions" data-testid="template-kit-actions">
      {children}
    </div>
  );
}
