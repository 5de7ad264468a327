// What somebody has sent, line by line, while staff look at it.
import type { ReactNode } from 'react';
import './portal-parts.css';

export interface SentFactsProps {
  title: string;
  text: string;
  /** A line whose value is missing isn't there. */
  facts: readonly (readonly [label: string, value: ReactNode])[];
}

export function SentFacts({ title, text, facts }: SentFactsProps): ReactNode {
  return (
    <section className="pk-sent">
      <h2>{title}</h2>
      <p>{text}</p>
      <dl>
        {facts.map(
          ([label, value]) =>
            value && (
              <div key={label}>
                <dt>{label}</dt>
                <dd dir="auto">{value}</dd>
              </div>
            ),
        )}
      </dl>
    </section>
  );
}
