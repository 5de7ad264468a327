// One of a few, from a list that opens.
import type { ReactNode } from 'react';
import './controls.css';

export interface ChoiceProps<Value extends string> {
  /** For those who don't see where it stands. */
  label: string;
  options: readonly Value[];
  chosen: Value;
  disabled?: boolean;
  className?: string;
  nameOf(option: Value): string;
  onChoose(option: Value): void;
}

export function Choice<Value extends string>(props: ChoiceProps<Value>): ReactNode {
  const { label, options, chosen, disabled, className = '', nameOf, onChoose } = props;
  return (
    <span className={`ds-choice ${className}`.trimEnd()}>
      <select
        aria-label={label}
        value={chosen}
        disabled={disabled}
        onChange={({ target }) => onChoose(target.value as Value)}
      >
        {options.map((option) => (
          <option key={option} value={option}>
            {nameOf(option)}
          </option>
        ))}
      </select>
    </span>
  );
}
