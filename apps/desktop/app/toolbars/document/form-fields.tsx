// The fields of the bar's small forms.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import type { Translate } from '../../core/words/translate.ts';

export interface NumProps {
  id: string;
  label: string;
  /**
   * The value is text, so a field that is empty or half typed can be held as it is; turning it
   * into a number is left to the form.
   */
  value: string;
  onChange(value: string): void;
  step?: number;
  min?: number;
  max?: number;
  unit?: string;
}

/**
 * The id has to be unique on the page, as it ties the label to the input and also names the test
 * id. The browser does not stop typed numbers at min and max, so onChange can receive values
 * outside them.
 */
export function Num({ id, label, value, onChange, step = 1, min, max, unit }: NumProps): ReactNode {
  return (
    <label className="dfm-num" htmlFor={`dfm-${id}`}>
      <span>{label}</span>
      <input
        id={`dfm-${id}`}
        className="ds-field"
        type="number"
        inputMode="decimal"
        step={step}
        min={min}
        max={max}
        value={value}
        data-testid={`docfmt-input-${id}`}
        onChange={(event) => onChange(event.target.value)}
      />
      {unit && <span className="dfm-unit">{unit}</span>}
    </label>
  );
}

export function ApplyRow(props: { t: Translate; disabled?: boolean; onApply(): void }): ReactNode {
  return (
    <div className="dfm-apply">
      <Button look="primary" disabled={props.disabled} testId="docfmt-apply" onClick={props.onApply}>
        {props.t('docfmt.apply')}
      </Button>
    </div>
  );
}

/** One of a few, as buttons side by side. */
export function Choices<Value extends string | number>(props: {
  label: string;
  values: readonly { value: Value; label: string }[];
  /**
   * Compared strictly with each value, so the number 2 and the text "2" differ, and a value
   * outside the list leaves every button unpressed. The values are also the React keys and must
   * not repeat.
   */
  chosen: Value;
  testId: string;
  onPick(value: Value): void;
}): ReactNode {
  return (
    <div className="dfm-choices" role="group" aria-label={props.label}>
      <span>{props.label}</span>
      <div>
        {props.values.map(({ value, label }) => (
          <button
            key={value}
            type="button"
            aria-pressed={value === props.chosen}
            data-testid={`${props.testId}-${value}`}
            onClick={() => props.onPick(value)}
          >
            {label}
          </button>
        ))}
      </div>
    </div>
  );
}

/** The heading of a form that the caller draws. */
export type FormHead = (title: string, section?: string) => ReactNode;
