// The frame of every screen that stands in a page's place: a drawing, what is the matter, and what can be done.
import { type ReactNode, useId } from 'react';
import type { OpenProblem } from './open-problem.ts';
import './open-problem.css';

export interface ProblemCopy {
  title: string;
  body: string;
  /** The matter in a few words. */
  banner: string;
}

type Drawing = OpenProblem['kind'] | 'sent';

export function ProblemSheet(props: { kind: Drawing; copy: ProblemCopy; children: ReactNode }): ReactNode {
  const { kind, copy } = props;
  const titleId = useId();
  return (
    <section className="op-screen" aria-labelledby={titleId} data-testid="open-problem" data-kind={kind}>
      <div className="op-words" role="status">
        <span className="op-drawing">
          <svg
            key={kind}
            viewBox="0 0 24 24"
            width="28"
            height="28"
            fill="none"
            stroke="currentColor"
            strokeWidth="1.7"
            strokeLinecap="round"
            strokeLinejoin="round"
            role="img"
            aria-label={copy.banner}
          >
            {(DRAWINGS[kind] ?? DRAWINGS.network).map((path) => (
              <path key={path} d={path} pathLength={1} />
            ))}
          </svg>
        </span>
        <h2 id={titleId}>{copy.title}</h2>
        <p>{copy.body}</p>
      </div>
      {props.children}
    </section>
  );
}

/** Line drawings that are drawn in as the screen appears. */
const DRAWINGS: Record<Drawing, string[]> = {
  sent: ['M20.5 3.5l-17 6.5 7 3.5 3.5 7z', 'M20.5 3.5l-10 10'],
  noaccess: ['M6.5 11h11v8.5h-11z', 'M8.5 11V8a3.5 3.5 0 0 1 7 0v3', 'M12 14.5v2'],
  unbuilt: ['M6 3.5h8l4 4v13H6z', 'M14 3.5v4h4', 'M9 12h6', 'M9 15.5h4'],
  notfound: ['M10.5 4.5a6 6 0 1 1 0 12 6 6 0 0 1 0-12z', 'M15 15l4.5 4.5'],
  network: ['M7.5 18a4 4 0 0 1-.6-7.9A5.5 5.5 0 0 1 17.4 9 4.5 4.5 0 0 1 17 18z', 'M4.5 4.5l15 15'],
};
