// The main screen of the console.
import type { ReactNode } from 'react';

/** `path` is the address; the segment after "/internal/kelvora/" opens that view. */
export function LightRoot({ path }: { path: string }): ReactNode {
  return <div className="kl-root kl-light-root" data-path={path} />;
}
