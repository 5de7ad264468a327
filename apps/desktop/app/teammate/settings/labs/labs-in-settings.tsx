// What the features in trial have in the settings: a door, and the step behind it.
import type { ReactNode } from 'react';
import type { BuildStep, StepContext } from '../stack/step-context.ts';
import type { Steps } from '../stack/steps.ts';
import type { SettingsRows } from '../you/row-table.ts';
import { SettingRow } from '../you/setting-row.tsx';
import './labs.css';
import { LabsRows } from './labs-rows.tsx';

const LabsStep: BuildStep = (ctx) => ({
  title: ctx.t('teammateStandalone.you.labs'),
  youStep: true,
  body: <LabsBody ctx={ctx} />,
});

export const labsRows: SettingsRows = { labs: LabsDoor };

/** By name, or by the kind that stands before an id. */
export const labsSteps: Steps = { 'settings:labs': LabsStep };

function LabsDoor({ ctx: { t, go } }: { ctx: StepContext }): ReactNode {
  return (
    <SettingRow
      title={t('teammateStandalone.you.labs')}
      sub={t('teammateStandalone.youTabs.labsLine')}
      testId="labs"
      onOpen={() => go('settings:labs')}
    />
  );
}

function LabsBody({ ctx }: { ctx: StepContext }): ReactNode {
  return (
    <>
      <p className="tlb-lede">{ctx.t('teammateStandalone.youTabs.labsLine')}</p>
      <div className="tt-rows">
        <LabsRows ctx={ctx} />
      </div>
    </>
  );
}
