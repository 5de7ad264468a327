// What Vyr thinks, word by word. The newest thought stands at the foot, the older ones fade.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import {
  cleanThinking,
  NOTHING_REVEALED,
  parseThinkMarkdown,
  revealMore,
  type ThinkBlock,
  type ThinkRun,
} from './thinking-text.ts';
import './thinking-panel.css';

/**
 * Milliseconds between two reveals, so nearly five a second.
 */
const REVEAL_MS = 210;
/**
 * Older paragraphs than this share one data-recency value, so the styles need to know only 0 to 6.
 */
const OLDEST = 6;

export function ThinkingPanel({ text, label }: { text: string; label: string }): ReactNode {
  const shown = useRevealed(text);
  // The raw text is revealed first and cleaned afterwards. The position in the buffer therefore
  // doesn't shift when cleaning cuts the front off a long thought.
  const blocks = parseThinkMarkdown(cleanThinking(shown));
  if (blocks.length === 0) return null;
  return (
    <section className="think" aria-label={label} data-testid="gen-thinking">
      {blocks.map((block, at) => {
        const age = blocks.length - 1 - at;
        return (
          <p
            key={at}
            dir="auto"
            data-kind={block.kind}
            data-level={block.kind === 'h' ? block.level : undefined}
            data-recency={Math.min(OLDEST, age)}
            data-active={age === 0 || undefined}
          >
            {markOf(block)}
            {block.inl.map(runOf)}
            {age === 0 && <span className="think-caret" aria-hidden="true" />}
          </p>
        );
      })}
    </section>
  );
}

/** All at once for those who want less motion. */
function useRevealed(text: string): string {
  const isStill = useReducedMotion();
  const newest = useRef(text);
  // The interval reads the text through this ref, so new text reaches the next tick without the
  // timer being restarted. With text as a dependency, a fast stream would reset the interval
  // before it could fire.
  newest.current = text;
  const [revealed, setRevealed] = useState(NOTHING_REVEALED);
  useEffect(() => {
    if (isStill) return;
    const tick = () =>
      setRevealed((before) => {
        const next = revealMore(newest.current, before);
        // Handing back the same object lets React skip the render when a tick has revealed nothing
        // new, as happens while the service is silent.
        return next.at === before.at && next.text === before.text ? before : next;
      });
    const timer = setInterval(tick, REVEAL_MS);
    return () => clearInterval(timer);
  }, [isStill]);
  return isStill ? text : revealed.text;
}

function markOf(block: ThinkBlock): ReactNode {
  if (block.kind === 'oli') return <span className="think-mark">{block.num}.</span>;
  return block.kind === 'li' && <span className="think-mark">•</span>;
}

/**
 * Plain runs are returned as bare strings, which need no key in a list; the elements do.
 */
function runOf({ kind, s }: ThinkRun, at: number): ReactNode {
  if (kind === 'b') return <strong key={at}>{s}</strong>;
  if (kind === 'i') return <em key={at}>{s}</em>;
  return kind === 'code' ? <code key={at}>{s}</code> : s;
}
