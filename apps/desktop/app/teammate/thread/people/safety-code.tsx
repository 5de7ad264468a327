// A key as two people read it to each other.
import type { ReactNode } from 'react';
import './people.css';

export function SafetyCode({ code, testId }: { code: string; testId?: string }): ReactNode {
  const groups = code.split(' ').filter(Boolean);
  return (
    <span className="tt-code" role="img" aria-label={code || '—'} dir="ltr" data-testid={testId}>
      {groups.length === 0 ? '—' : groups.map((group, at) => <span key={at}>{group}</span>)}
    </span>
  );
}
