// The steps of a session as cards, the calls of its tools, and the media that it has found.
import type { ReactNode } from 'react';
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import { CopyButton } from '../kit/copy-button.tsx';
import './ai-sessions.css';
import { TracePreviewImg } from './preview-picture.tsx';
import { foundMediaOf, printed, stepStage, toolCallOf } from './step-facts.ts';
import { Opened } from './timeline-pieces.tsx';

export function StepCard({ step }: { step: AiStep }): ReactNode {
  const { seq, type, status, durationMs, error, input, output } = step;
  const stage = stepStage(step);
  return (
    <Opened
      className="sas-step"
      summary={
        <span>
          #{seq} {type}
          {stage && <span className="sas-stage"> · {stage}</span>}
          {` — ${status ?? '—'}`}
          {typeof durationMs === 'number' && ` · ${durationMs}ms`}
          {error && ` · ${error}`}
        </span>
      }
    >
      {() => (
        <div className="sas-pair">
          <Value title="Input" value={input} />
          <Value title="Output" value={output} />
        </div>
      )}
    </Opened>
  );
}

export function ToolCallCard({ step }: { step: AiStep }): ReactNode {
  const { tool, round, args, result } = toolCallOf(step);
  return (
    <section className="sas-card" aria-label={`${tool} · round ${round}`}>
      <h3>
        {tool} <small>· round {round}</small>
      </h3>
      <Value title="Input — model → our tool" value={args} />
      <Value title="Output — our server → model" value={result} isLong />
    </section>
  );
}

export function MediaCard({ step }: { step: AiStep }): ReactNode {
  const { picture, alt, query, shownQuery, source, sourceText } = foundMediaOf(step);
  return (
    <figure className="sas-card">
      <TracePreviewImg src={picture} alt={alt} />
      <figcaption>
        <span title={query}>{shownQuery}</span>
        <small className="sas-label" data-source={source}>
          {sourceText}
        </small>
      </figcaption>
    </figure>
  );
}

function Value({ title, value, isLong }: { title: string; value: unknown; isLong?: boolean }): ReactNode {
  const text = printed(value);
  return (
    <div className="sas-field" data-long={isLong || undefined}>
      <div>
        <span className="sas-label">{title}</span>
        <CopyButton getText={() => text} />
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it. */}
      <pre tabIndex={0} role="region" aria-label={title}>
        {text}
      </pre>
    </div>
  );
}
