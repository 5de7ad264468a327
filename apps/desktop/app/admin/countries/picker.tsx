// One of many, where buttons side by side would have no room.
import { type ReactNode, useId } from 'react';
import './countries.css';

export interface PickerProps<Id extends string> {
  name: string;
  options: readonly { id: Id; label: string }[];
  chosen: Id;
  /** The figures are for the chosen one alone. */
  isNarrowed?: boolean;
  onChoose(id: Id): void;
}

export function Picker<Id extends string>(props: PickerProps<Id>): ReactNode {
  const { name, options, chosen, isNarrowed, onChoose } = props;
  const id = useId();
  return (
    <span className="sac-picker">
      <label htmlFor={id}>{name}</label>
      <select
        id={id}
        className="ds-field"
        data-chosen={isNarrowed || undefined}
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
