// What this device is called, in the settings of this device.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from '../you/setting-row.tsx';
import { RenameHere, useRenaming } from './device-name.tsx';
import './devices.css';

/**
 * Shows the name of this device as a settings row, and puts the rename form in its place while the
 * person edits. The button's ref comes from the renaming hook, which focuses it once the form is
 * gone. Without any name, neither row nor form is drawn.
 */
export function NameRow({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, tm } = ctx;
  const { isNaming, button, start, end } = useRenaming();
  const name = tm.state.settings.deviceName ?? tm.state.device?.name;
  if (!name) return null;
  if (isNaming) {
    return (
      <div className="ds-row">
        <RenameHere ctx={ctx} onDone={end} />
      </div>
    );
  }
  return (
    <SettingRow
      title={t('teammateStandalone.you.computerName')}
      sub={<bdi>{name}</bdi>}
      control={
        <Button ref={button} look="outline" testId="rename-here" onClick={start}>
          {t('teammateStandalone.devices.rename')}
        </Button>
      }
    />
  );
}
