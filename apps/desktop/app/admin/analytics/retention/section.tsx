// The parts that the retention sheet is laid out in: numbered, each headed by the question that it answers.
import type { MouseEvent, ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import './retention.css';
import type { Endpoint } from './use-endpoint.ts';

export interface SectionProps {
  number: number;
  title: string;
  question: string;
  /** At the right of the heading. */
  right?: ReactNode;
  children: ReactNode;
}

export function Section({ number, title, question, right, children }: SectionProps): ReactNode {
  return (
    <section className="rt-section" aria-label={title} tabIndex={-1}>
      <header>
        <span aria-hidden="true">{number}</span>
        <h2>{title}</h2>
        {right && <div>{right}</div>}
        <p>{question}</p>
      </header>
      {children}
    </section>
  );
}

/** The figures of an answer, dimmed while others are on their way. What couldn't be read says so in their place. */
export function Loaded<Data>({
  from,
  children,
}: {
  from: Endpoint<Data>;
  children(data: Data): ReactNode;
}): ReactNode {
  const { data, state } = from;
  if (data === undefined || state === 'timeout' || state === 'error') return <Pending {...from} />;
  const isOld = state === 'loading';
  return (
    <div className="rt-loaded" data-old={isOld || undefined} aria-busy={isOld}>
      {children(data)}
    </div>
  );
}

export type PendingProps = Pick<Endpoint<unknown>, 'url' | 'state' | 'detail' | 'retry'>;

export function Pending({ url, state, detail, retry }: PendingProps): ReactNode {
  const tryAgain = ({ currentTarget }: MouseEvent<HTMLElement>): void => {
    // The button goes, the keyboard stays in the section.
    currentTarget.closest('section')?.focus();
    retry();
  };
  const path = url.replace(/^\/api\/v1\/sys-admin/, '');
  const hasFailed = state === 'timeout' || state === 'error';
  if (!hasFailed)
    return (
      <p className="rt-pending" role="status">
        Loading {path}…
      </p>
    );
  return (
    <p className="rt-pending" data-state={state} role="alert">
      {state === 'timeout' ? 'Took too long.' : 'Could not load.'} {path} — {detail}.{' '}
      <Button look="outline" onClick={tryAgain}>
        Retry
      </Button>
    </p>
  );
}

export interface SoWhatProps {
  tone?: 'good' | 'bad' | 'neutral';
  children: ReactNode;
}

/** What follows from the figures above it. */
export function SoWhat({ tone = 'neutral', children }: SoWhatProps): ReactNode {
  return (
    <p className="rt-so" data-tone={tone}>
      {children}
    </p>
  );
}
