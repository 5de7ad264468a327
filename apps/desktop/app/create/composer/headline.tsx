// The question over the composer, and the small signs around its field.
import type { CSSProperties, ReactNode } from 'react';

const FIRST_MS = 40;
const EACH_MS = 55;

/** One word after the other comes in; the last one has the stress. */
export function RequestHeadline({ text }: { text: string }): ReactNode {
  const words = text.trim().split(/\s+/);
  const accent = words.length > 1 ? words.length - 1 : -1;
  return (
    <h1 className="gs-display rq-title" data-words="">
      {words.map((word, at) => {
        const delay: CSSProperties = { animationDelay: `${FIRST_MS + EACH_MS * at}ms` };
        const inner = (
          <span className="rq-wi" style={delay}>
            {word}
          </span>
        );
        return (
          <span key={at}>
            {at > 0 && ' '}
            <span className="rq-w">{at === accent ? <em>{inner}</em> : inner}</span>
          </span>
        );
      })}
    </h1>
  );
}

export function RequestSendKeys({ ready }: { ready: boolean }): ReactNode {
  const isApple = /mac|iphone|ipad/i.test(globalThis.navigator?.platform ?? '');
  return (
    <span className={ready ? 'rq-keys is-ready' : 'rq-keys'} aria-hidden="true">
      <kbd>{isApple ? '⌘' : 'Ctrl'}</kbd>
      <kbd>↵</kbd>
    </span>
  );
}
