// The door to what this computer has learned. None where nothing is learned.
import type { ReactNode } from 'react';
import type { StepContext } from '../settings/stack/step-context.ts';
import { SettingRow } from '../settings/you/setting-row.tsx';

export function LearnedRow({ ctx: { t, go } }: { ctx: StepContext }): ReactNode {
  return (
    <SettingRow
      title={t('teammate.learn.title')}
      sub={t('teammate.learn.door')}
      testId="learned"
      onOpen={() => go('learning')}
    />
  );
}
