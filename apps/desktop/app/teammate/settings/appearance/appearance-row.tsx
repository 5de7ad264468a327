// Light, dark, or as the system is.
import type { ReactNode } from 'react';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from '../you/setting-row.tsx';
import { APPEARANCES, type Appearance, appearance, useAppearance } from './appearance.ts';

export function AppearanceRow({ ctx: { t, say } }: { ctx: StepContext }): ReactNode {
  const chosen = useAppearance();
  const title = t('teammate.appearance.title');
  const choose = (value: Appearance): void => {
    appearance()
      .setAppearance(value)
      .catch(() => say(t('teammate.settings.saveFailed')));
  };
  return (
    <SettingRow
      title={title}
      control={
        <Segments
          name={title}
          options={APPEARANCES.map((id) => ({ id, label: t(`teammate.appearance.look.${id}`) }))}
          chosen={chosen}
          onChoose={choose}
        />
      }
    />
  );
}
