// The headline of a card, whose last word leans.
import type { CSSProperties, ReactNode } from 'react';
import { splitEmphasis } from '../../core/kit/type/stream-theme.ts';

const FIRST_WORD_MS = 60;
const NEXT_WORD_MS = 55;

/** With `animate` its words come in one after the other. */
export function CardHeadline({ text, animate = false }: { text: string; animate?: boolean }): ReactNode {
  const { lead, accent } = splitEmphasis(text);
  // Splitting an empty lead gives one empty string; without the filter it would be drawn as a word
  // and delay the accent.
  const words = lead.split(/\s+/).filter(Boolean);
  // Counts from 0, so the words start at 60, 115 and 170 ms. The accent passes the number of lead
  // words and so comes in last, as a whole.
  const entrance = (at: number): { className?: string; style?: CSSProperties } =>
    animate
      ? { className: 'gss-word', style: { animationDelay: `${FIRST_WORD_MS + NEXT_WORD_MS * at}ms` } }
      : {};
  return (
    <h2 className="gss-head" title={text}>
      {words.map((word, at) => (
        <span key={at}>
          <span {...entrance(at)}>{word}</span>
          {(accent || at < words.length - 1) && ' '}
        </span>
      ))}
      {accent && (
        <em className="gss-accent">
          <span {...entrance(words.length)}>{accent}</span>
        </em>
      )}
    </h2>
  );
}
