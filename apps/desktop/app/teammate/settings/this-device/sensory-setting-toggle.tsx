// Whether the teammate is heard and felt. Whoever switches it on hears at once what it is like.
import type { ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { sensory } from '../../companion/sensory/sensory.ts';
import { SwitchRow } from '../you/setting-row.tsx';

export function SensorySettingToggle(): ReactNode {
  const { t } = useTranslation();
  const { settings, unlock, play } = sensory();
  const { enabled } = useStore(settings);
  return (
    <SwitchRow
      title={t('teammateSensory.title')}
      sub={t('teammateSensory.desc')}
      label={t('teammateSensory.toggleLabel')}
      act="sounds"
      isOn={enabled}
      onChange={(on) => {
        settings.set({ enabled: on });
        if (!on) return;
        void unlock();
        play('landed', { sample: true });
      }}
    />
  );
}
