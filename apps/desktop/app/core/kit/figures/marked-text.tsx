// Sentences in which a figure stands out, wherever their language puts it.
import type { ReactNode } from 'react';
import './marked-text.css';

const MARK = /⟦(\w+)⟧/;

/** The mark that a translated sentence carries in place of a value. */
export function markSlot(name: string): string {
  return `⟦${name}⟧`;
}

/** A translated sentence whose marked values stand out. */
export function MarkedText(props: {
  text: string;
  values: Record<string, ReactNode>;
  className?: string;
}): ReactNode {
  return (
    <span className={props.className}>
      {props.text.split(MARK).map((piece, place) =>
        place % 2 === 0 ? (
          piece
        ) : (
          <span className="ds-em" key={place}>
            {props.values[piece]}
          </span>
        ),
      )}
    </span>
  );
}
