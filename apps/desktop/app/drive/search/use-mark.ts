// The marked row of a list that changes while somebody looks at it. What they have gone to stays marked wherever it moves; the first
// row is marked whatever stands there.
import { useState } from 'react';

/** `keys` name the rows. */
export function useMark(keys: readonly string[]): { cursor: number; mark(at: number): void } {
  const [marked, setMarked] = useState({ at: 0, key: '' });
  const now = marked.at > 0 ? keys.indexOf(marked.key) : -1;
  return {
    cursor: now < 0 ? marked.at : now,
    mark: (at) => setMarked({ at, key: keys[at] ?? '' }),
  };
}
