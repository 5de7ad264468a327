// The open page's text for whatever is drawn from it. It follows the person's changes a moment later.
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { onFrameReport } from '../reports/frame-reports.ts';

/** Words change often and hardly anything that is drawn from them. */
const AFTER_WORDS_MS = 600;
const AFTER_CHANGE_MS = 40;
/** Reading a long page takes at most this part of the time. */
const SHARE = 1 / 20;

export function usePageText(read: () => string, version: number): string {
  const [text, setText] = useState(read);
  const cost = useRef(0);
  const refresh = useEffectEvent(() => {
    const start = performance.now();
    setText(read());
    cost.current = performance.now() - start;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another version is another text.
  useEffect(refresh, [version]);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let due = Number.POSITIVE_INFINITY;
    const afterWords = () => Math.max(AFTER_WORDS_MS, cost.current / SHARE);
    const within = (ms: number) => {
      const at = performance.now() + ms;
      if (at >= due) return;
      clearTimeout(timer);
      due = at;
      timer = setTimeout(() => {
        due = Number.POSITIVE_INFINITY;
        refresh();
      }, ms);
    };
    const ends = [
      onFrameReport('operation', ({ type }) => within(type === 'textEdit' ? afterWords() : AFTER_CHANGE_MS)),
      onFrameReport('content-changed', () => within(afterWords())),
      onFrameReport('deck:state', () => within(AFTER_CHANGE_MS)),
      onFrameReport('history:applied', () => within(AFTER_CHANGE_MS)),
    ];
    return () => {
      clearTimeout(timer);
      for (const end of ends) end();
    };
  }, []);
  return text;
}
