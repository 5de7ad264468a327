// A row of pieces with a word about what they have in common.
import type { ReactNode } from 'react';

export function KitRow({ name, children }: { name: string; children: ReactNode }): ReactNode {
  return (
    <div className="kit-row">
      <span className="kit-name">{name}</span>
      <div className="kit-pieces">{children}</div>
    </div>
  );
}
