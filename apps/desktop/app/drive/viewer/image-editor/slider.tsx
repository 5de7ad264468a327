// A slider whose track fills from its resting place to its value.
import { type CSSProperties, type ReactNode, useId } from 'react';

export interface SliderProps {
  label: string;
  /** The value in words; without them the label is for screen readers only. */
  shown?: string;
  min: number;
  max: number;
  step?: number;
  value: number;
  /** Where the filled part of the track begins, and where a double click puts the value. */
  rest?: number;
  onChange(value: number): void;
}

export function Slider({ label, shown, min, max, step, value, rest, onChange }: SliderProps): ReactNode {
  const id = useId();
  const [from, to] = [rest ?? min, value]
    .sort((a, b) => a - b)
    .map((end) => `${((end - min) / (max - min)) * 100}%`);
  return (
    <div className="ie-slider">
      <label htmlFor={id} className={shown ? undefined : 'ds-hidden-text'}>
        {label}
      </label>
      {shown && <span aria-hidden="true">{shown}</span>}
      <input
        id={id}
        type="range"
        dir="ltr"
        min={min}
        max={max}
        step={step}
        value={value}
        title={shown ? undefined : label}
        style={{ '--from': from, '--to': to } as CSSProperties}
        onChange={({ target }) => onChange(target.valueAsNumber)}
        onDoubleClick={() => onChange(rest ?? value)}
      />
    </div>
  );
}
