// Picks the points for one criterion: a button for each, or a field where there are too many.
import type { ReactNode } from 'react';
import type { GradingCriterion } from '#shared/responses/grading.ts';
import { scoreChoices } from './marks.ts';

export interface ScorePickerProps {
  criterion: GradingCriterion;
  /**
   * Null leaves the field empty or no button pressed; 0 is a mark like any other.
   */
  points: number | null;
  label: string;
  /** Null takes the mark back. */
  onPick(points: number | null): void;
}

export function ScorePicker({ criterion, points, label, onPick }: ScorePickerProps): ReactNode {
  const choices = scoreChoices(criterion);
  if (!choices) {
    return (
      <input
        className="ds-field qj-points"
        type="number"
        step="any"
        min={0}
        max={criterion.of}
        aria-label={label}
        value={points ?? ''}
        onChange={({ target }) => {
          const typed = target.valueAsNumber;
          // An emptied field reads as NaN and goes out as null. The rest is held between 0 and
          // criterion.of, because min and max on the input don't stop anyone from typing: with 5
          // points to give, 7 goes out as 5 and -1 as 0, while 2.5 stays as it is.
          onPick(Number.isNaN(typed) ? null : Math.min(criterion.of, Math.max(0, typed)));
        }}
      />
    );
  }
  return (
    <div className="qj-picker" role="group" aria-label={label}>
      {choices.map((choice) => (
        <button key={choice} type="button" aria-pressed={choice === points} onClick={() => onPick(choice)}>
          {choice}
        </button>
      ))}
    </div>
  );
}
