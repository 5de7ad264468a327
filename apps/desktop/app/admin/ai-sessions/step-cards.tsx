// The steps of a session as cards, the calls of its tools, and the media that it has found.
import type { ReactNode } from 'react';
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import './ai-sessions.css';
import { TracePreviewImg } from './preview-picture.tsx';
import { foundMediaOf, printed, stepStage, toolCallOf } from './step-facts.ts';
import { Opened, TextBox } from './timeline-pieces.tsx';

/**
 * The closed card is one line. The input and output are turned into text inside the function given
 * to Opened, so a long list costs no JSON until a card is opened.
 */
export function StepCard({ step }: { step: AiStep }): ReactNode {
  // The duration is checked by its type and not by its truth, so that a step of 0 ms still says
  // "0ms".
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
          <TextBox label="Input" text={printed(input)} />
          <TextBox label="Output" text={printed(output)} />
        </div>
      )}
    </Opened>
  );
}

/**
 * Unlike a step's card this one is always open, so both texts are printed as soon as the panel is
 * drawn. An input without a usable name or round is shown as "tool" and round 0.
 */
export function ToolCallCard({ step }: { step: AiStep }): ReactNode {
  const { tool, round, args, result } = toolCallOf(step);
  return (
    <section className="sas-card" aria-label={`${tool} · round ${round}`}>
      <h3>
        {tool} <small>· round {round}</small>
      </h3>
      <TextBox label="Input — model → our tool" text={printed(args)} />
      <TextBox label="Output — our server → model" text={printed(result)} isLong />
    </section>
  );
}

/**
 * The caption shows at most the first 60 characters of the query, and its title holds all of it.
 * The picture is the thumbnail, else the full address, else undefined.
 */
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
