// Every row of the person's settings: what it is, a line about it, and its control.
import { type ReactNode, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { Row, type RowProps } from '../../../core/kit/rows/rows.tsx';
import { createLogger } from '../../../core/log/logger.ts';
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
  /** How it stands. */
  isOn: boolean;
  /** The switch's own name, such as "own-reach". */
  act: string;
  /** Where the title isn't what the switch does. */
  label?: string;
  disabled?: boolean;
  onChange(isOn: boolean): unknown;
  /** Says why it couldn't be changed. */
  onFailure?(error: unknown): void;
}

/** Shows a change at once, and how things stand when it is done: a change that fails is taken back, and of several the last one counts. */
export function SwitchRow(props: SwitchRowProps): ReactNode {
  const { isOn, act, label, disabled = false, onChange, onFailure, ...row } = props;
  const [wanted, setWanted] = useState<boolean | null>(null);
  /** Null while nothing is on its way. */
  const wish = useRef<boolean | null>(null);
  const latest = useRef(onChange);
  latest.current = onChange;
  const change = async (next: boolean): Promise<void> => {
    const isRunning = wish.current !== null;
    wish.current = next;
    setWanted(next);
    if (isRunning) return;
    let done: boolean | null = null;
    // Whoever switches back meanwhile means that.
    while (done !== wish.current) {
      done = wish.current;
      try {
        await latest.current(done);
      } catch (error) {
        log.warn('[teammate-settings] switch failed', { act, code: errCode(error) });
        onFailure?.(error);
      }
    }
    wish.current = null;
    setWanted(null);
  };
  return (
    <Row
      {...row}
      control={
        <Switch
          isOn={wanted ?? isOn}
          label={label ?? row.title}
          disabled={disabled}
          testId={act}
          onChange={change}
        />
      }
    />
  );
}

const log = createLogger('teammate');
