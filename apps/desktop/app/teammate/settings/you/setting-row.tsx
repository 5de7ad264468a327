// Every row of the person's settings: what it is, a line about it, and its control.
import type { ReactNode } from 'react';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { Row, type RowProps } from '../../../core/kit/rows/rows.tsx';
import './setting-row.css';

export interface SettingRowProps extends Omit<RowProps, 'labels' | 'control'> {
  control?: ReactNode;
  /** The whole row leads on, to a step of its own. */
  onOpen?(): void;
  testId?: string;
}

export function SettingRow({ onOpen, testId, ...row }: SettingRowProps): ReactNode {
  if (!onOpen) return <Row {...row} />;
  return (
    <button type="button" className="tt-door" data-testid={testId} onClick={onOpen}>
      <Row {...row} control={row.control ?? <span className="tt-door-go" aria-hidden="true" />} />
    </button>
  );
}

export interface SwitchRowProps extends Omit<RowProps, 'labels' | 'control' | 'title'> {
  title: string;
  isOn: boolean;
  /** The switch's own name, such as "own-reach". */
  act: string;
  /** Where the title isn't what the switch does. */
  label?: string;
  disabled?: boolean;
  onChange(isOn: boolean): void;
}

export function SwitchRow(props: SwitchRowProps): ReactNode {
  const { isOn, act, label, disabled, onChange, ...row } = props;
  return (
    <Row
      {...row}
      control={
        <Switch
          isOn={isOn}
          label={label ?? row.title}
          disabled={disabled ?? false}
          testId={act}
          onChange={onChange}
        />
      }
    />
  );
}
