// How the card lays out its tools: a name, and beside it what can be chosen.
import type { ReactNode } from 'react';
import { useArrowRow } from './arrow-row.ts';
import { IconBtn } from './tool-parts.tsx';

export function ToolRow({ label, children }: { label: string; children: ReactNode }): ReactNode {
  return (
    <div className="lxp-row">
      <span className="lxp-row-name" aria-hidden="true">
        {label}
      </span>
      {children}
    </div>
  );
}

export interface Choice {
  id: string;
  label: string;
  icon: ReactNode;
  /** For a choice that is on or off. */
  pressed?: boolean;
  onClick(): void;
}

/** A row of icons that belong together. */
export function ChoiceRow({ label, choices }: { label: string; choices: readonly Choice[] }): ReactNode {
  const row = useArrowRow();
  return (
    <ToolRow label={label}>
      <div {...row} className="lxp-choices" role="group" aria-label={label}>
        {choices.map(({ id, label: title, icon, pressed, onClick }) => (
          <IconBtn key={id} title={title} pressed={pressed} testId={`tool-${id}`} onClick={onClick}>
            {icon}
          </IconBtn>
        ))}
      </div>
    </ToolRow>
  );
}

/** One of several words or figures. */
export function SelectRow(props: {
  label: string;
  /** What stands beside it, when its place says the rest. */
  name?: string;
  value: string;
  options: readonly { value: string; label: string }[];
  testId?: string;
  onPick(value: string): void;
}): ReactNode {
  const { label, name = label, value, options, testId, onPick } = props;
  return (
    <ToolRow label={name}>
      <select
        className="ds-field lxp-select"
        aria-label={label}
        data-testid={testId}
        // The card was opened with this value: what is picked stays shown.
        key={value}
        defaultValue={value}
        onChange={(event) => onPick(event.target.value)}
      >
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
    </ToolRow>
  );
}

/** A tool that opens something or acts at once. */
export function ActionRow(props: {
  label: string;
  icon: ReactNode;
  testId?: string;
  onClick(): void;
}): ReactNode {
  return (
    <button type="button" className="ds-menu-row" data-testid={props.testId} onClick={props.onClick}>
      <span className="lxp-row-icon" aria-hidden="true">
        {props.icon}
      </span>
      {props.label}
    </button>
  );
}
