import { useCallback, useRef, useState } from 'react';
import { showToast } from '../kit/notices/notices.ts';
import { useIsShown } from './use-is-shown.ts';

/**
 * Why the last try of a screen failed, in words, for those that `useAction` doesn't fit. Works as `useState` does with a text. Words
 * that come after the screen has closed are said in a notice: the person has gone on in the belief that it is done. `about` leads
 * them there, where they don't say themselves what has failed.
 */
export function useProblem(about?: string): [problem: string, say: (words: string) => void] {
  const [problem, setProblem] = useState('');
  const isShown = useIsShown();
  const latest = useRef(about);
  latest.current = about;
  const say = useCallback(
    (words: string): void => {
      if (isShown()) setProblem(words);
      else if (words) showToast(latest.current ? `${latest.current}: ${words}` : words, { kind: 'error' });
    },
    [isShown],
  );
  return [problem, say];
}
