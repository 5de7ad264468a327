/*
 * Draws the settings sheet once for each tab, one row apiece. Each row has its own scripted host
 * and its own open section, so moving about in one leaves the others alone. When the sheet asks to
 * replace its step, the row catches that and keeps it as local state.
 */
import { type ReactNode, useState } from 'react';
import { ScriptedSettings } from '../../teammate/settings/scripted/scripted-settings.tsx';
import { SETTINGS_TABS, type SettingsTab } from '../../teammate/settings/stack/step-names.ts';
import { YouSheet } from '../../teammate/settings/you/you-sheet.tsx';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { KitRow } from '../kit-row.tsx';

export function YouPieces(): ReactNode {
  return SETTINGS_TABS.map((tab) => <Tab key={tab} tab={tab} />);
}

/** Its tabs open inside the row. */
function Tab({ tab }: { tab: SettingsTab }): ReactNode {
  const [host] = useState(() => scriptedHost());
  const [open, setOpen] = useState<string>(tab);
  // A step `settings:x` opens the section `x`. A step without the prefix is taken as it is.
  const replace = (step: string): void => setOpen(step.replace('settings:', ''));
  return (
    <KitRow name={`The tab “${tab}”`}>
      <ScriptedSettings host={host} ctx={{ replace }}>
        {(ctx) => <YouSheet ctx={ctx} section={open} />}
      </ScriptedSettings>
    </KitRow>
  );
}
