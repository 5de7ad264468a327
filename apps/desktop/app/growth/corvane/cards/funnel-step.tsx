// How far people came, a row for each step.
import type { CSSProperties, ReactNode } from 'react';
import type { FunnelRow } from '#shared/service/growth/corvane.ts';
import { count } from '../formats.ts';
import { funnelSteps } from '../funnel.ts';

export interface FunnelStepProps {
  label: string;
  value: number;
  /** From 0 to 1. */
  width: number;
  /**
   * Only null leaves out the small text beside the figure.
   */
  fromPrev: string | null;
  /**
   * Reaches the styles as data-last. False is turned into undefined, because React would write out
   * data-last="false".
   */
  last: boolean;
  index: number;
}

export function FunnelStep({ label, value, width, fromPrev, last, index }: FunnelStepProps): ReactNode {
  // Held between 0 and 1, so the bar stays within its track: 1.3 draws 100%, and -0.2 draws 0%.
  const share = Math.min(1, Math.max(0, width));
  return (
    <li className="cv-step">
      <span>{label}</span>
      <span className="cv-figure">
        {count(value)}
        {fromPrev !== null && <small> {fromPrev}</small>}
      </span>
      <span className="cv-bar" data-last={last || undefined} style={{ '--i': index } as CSSProperties}>
        <span style={{ width: `${share * 100}%` }} />
      </span>
    </li>
  );
}

/**
 * What is left of a step without key, label and note is passed on as it is. A note joins the label
 * after a comma, and last and index come from the step's place.
 */
export function Funnel({ row }: { row: FunnelRow }): ReactNode {
  const steps = funnelSteps(row);
  return (
    <ul className="cv-funnel">
      {steps.map(({ key, label, note, ...step }, index) => (
        <FunnelStep
          key={key}
          {...step}
          label={note ? `${label}, ${note}` : label}
          last={index === steps.length - 1}
          index={index}
        />
      ))}
    </ul>
  );
}
