// One of a few, in a bar over a table.
import type { ReactNode } from 'react';
import { enumCodec } from '../requests/url-state.ts';

export interface ChoiceProps<Value extends string> {
  name: string;
  value: Value;
  /** By their values. */
  options: Readonly<Record<string, string>>;
  onChange(value: Value): void;
}

export function Choice<Value extends string>(props: ChoiceProps<Value>): ReactNode {
  const { name, value, options, onChange } = props;
  return (
    <label className="ds-choice">
      {name}
      <select aria-label={name} value={value} onChange={({ target }) => onChange(target.value as Value)}>
        {Object.entries(options).map(([one, label]) => (
          <option key={one} value={one}>
            {label}
          </option>
        ))}
      </select>
    </label>
  );
}

/** How far a section looks back. */
export const DAYS = { 1: 'A day', 7: 'A week', 30: '30 days' } as const;
export const daysCodec = enumCodec(Object.keys(DAYS), '1');
