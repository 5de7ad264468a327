import { useEffect, useRef, useState } from 'react';
import type { ShownMine } from '../session/settle-answer.ts';
import { searchLearnBridge } from './learn-bridge.ts';
import { ResultActs } from './result-acts.ts';

export interface ResultActsState {
  text: string;
  /** The panel is on the screen. */
  open: boolean;
  /** An emptied line goes on with the same ask. */
  conversing?: boolean;
}

/** One for the panel's life. Whatever is done with a found file is told to it. */
export function useResultActs(
  answer: Pick<ShownMine, 'seq' | 'rows' | 'all'> | null,
  { text, open, conversing = false }: ResultActsState,
): ResultActs {
  const [acts] = useState(() => {
    const bridge = searchLearnBridge();
    return new ResultActs((event) => void bridge?.event(event));
  });
  const hasTyped = useRef(false);

  useEffect(() => {
    if (answer)
      acts.shown(
        answer.seq,
        (answer.all ?? answer.rows).map(({ ref }) => ref),
      );
  }, [acts, answer]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the text counts.
  useEffect(() => acts.typed(), [acts, text]);
  useEffect(() => {
    if (!open) {
      hasTyped.current = false;
      acts.settle();
    } else if (text) hasTyped.current = true;
    else if (hasTyped.current && !conversing) {
      hasTyped.current = false;
      acts.end('cleared');
    }
  }, [acts, open, text, conversing]);
  useEffect(() => {
    // The person was with the file until now.
    const comeBack = () => void (document.hidden || acts.settle());
    window.addEventListener('focus', comeBack);
    document.addEventListener('visibilitychange', comeBack);
    return () => {
      window.removeEventListener('focus', comeBack);
      document.removeEventListener('visibilitychange', comeBack);
      acts.end('closed');
    };
  }, [acts]);
  return acts;
}
