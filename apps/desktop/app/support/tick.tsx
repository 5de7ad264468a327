// What somebody allows with what they write to support.
import type { ReactNode } from 'react';
import './tick.css';

export function Tick(props: { isOn: boolean; onChange(isOn: boolean): void; words: string }): ReactNode {
  return (
    <label className="su-tick">
      <input type="checkbox" checked={props.isOn} onChange={(event) => props.onChange(event.target.checked)} />
      <span>{props.words}</span>
    </label>
  );
}
