// Keys as small tiles, in the order in which they are pressed.
import type { ReactNode } from 'react';
import './shortcuts.css';

export function KeyCaps({ caps }: { caps: readonly string[] }): ReactNode {
  return (
    <span className="tt-caps" dir="ltr">
      {caps.map((cap, at) => (
        <kbd key={at} data-wide={cap.length > 1 || undefined}>
          {cap}
        </kbd>
      ))}
    </span>
  );
}
