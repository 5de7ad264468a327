// One of many, where buttons side by side would have no room.
import { type ReactNode, useId } from 'react';
import '../../countries/countries.css';

/**
 * Id ties the three together: `chosen` and what onChoose receives have the type of the ids in
 * `options`.
 */
export interface ChoiceProps<Id extends string> {
  name: string;
  options: readonly { id: Id; label: string }[];
  chosen: Id;
  onChoose(id: Id): void;
}

/**
 * The select follows `chosen`, so a choice shows once the parent passes the new id back. The DOM
 * gives the value as a plain string, and the cast holds because each option's value is one of the
 * typed ids.
 */
export function Choice<Id extends string>({ name, options, chosen, onChoose }: ChoiceProps<Id>): ReactNode {
  const id = useId();
  return (
    <span className="sac-picker">
      <label htmlFor={id}>{name}</label>
      <select
        id={id}
        className="ds-field"
        value={chosen}
        onChange={({ target }) => onChoose(target.value as Id)}
      >
        {options.map((option) => (
          <option key={option.id} value={option.id}>
            {option.label}
          </option>
        ))}
      </select>
    </span>
  );
}
