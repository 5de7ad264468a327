// A part of the editor's panel, with its name and what it is set to.
import { type ReactNode, useId } from 'react';

export function PanelSection(props: { title: string; value?: ReactNode; children: ReactNode }): ReactNode {
  const id = useId();
  return (
    <div className="ie-section" role="group" aria-labelledby={id}>
      <div className="ie-section-head">
        <h3 id={id}>{props.title}</h3>
        {props.value}
      </div>
      {props.children}
    </div>
  );
}
