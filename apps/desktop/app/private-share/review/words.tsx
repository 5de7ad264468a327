// A text as it was and as it became: what is new is underlined, what is gone struck through.
import { Fragment, type ReactNode, useMemo } from 'react';
import { wordDiff } from './word-diff.ts';

const MARKS = { same: Fragment, add: 'ins', del: 'del' } as const;

export function Words({ before, after }: { before: string; after: string }): ReactNode {
  const parts = useMemo(() => wordDiff(before, after), [before, after]);
  return parts.map(({ text, op }, place) => {
    const Mark = MARKS[op];
    return <Mark key={place}>{text}</Mark>;
  });
}
