// One of a few, from a list that opens.
import type { ReactNode } from 'react';
import './controls.css';

export interface ChoiceProps<Value extends string> {
  label: string;
  /** It stands before the choice. Else it is for those who don't see where the choice stands. */
  showsLabel?: boolean;
  /** Their names, by their values. */
  options: Readonly<Record<string, string>>;
  chosen: Value;
  disabled?: boolean;
  className?: string;
  onChoose(option: Value): void;
}

export function Choice<Value extends string>(props: ChoiceProps<Value>): ReactNode {
  const { label, showsLabel, options, chosen, disabled, className = '', onChoose } = props;
  const Around = showsLabel ? 'label' : 'span';
  return (
    <Around className={`ds-choice ${className}`.trimEnd()}>
      {showsLabel && label}
      <select
        aria-label={label}
        value={chosen}
        disabled={disabled}
        onChange={({ target }) => onChoose(target.value as Value)}
      >
        {Object.entries(options).map(([option, name]) => (
          <option key={option} value={option}>
            {name}
          </option>
        ))}
      </select>
    </Around>
  );
}

/** The options for values whose names are words of the app. */
export function namedOptions<Value extends string>(
  values: readonly Value[],
  nameOf: (value: Value) => string,
): Record<string, string> {
  return Object.fromEntries(values.map((value) => [value, nameOf(value)]));
}
