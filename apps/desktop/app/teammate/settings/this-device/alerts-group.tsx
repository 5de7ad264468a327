// What the person wants to be told of.
import { type ReactNode, useEffect } from 'react';
import type { TeammateAlerts } from '#shared/teammate/routes.ts';
import { Section } from '../../../core/kit/rows/rows.tsx';
import { errorWords } from '../stack/error-words.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';

const ALERTS: readonly { name: keyof TeammateAlerts; title: string }[] = [
  { name: 'askedMe', title: 'teammateStandalone.alerts.askedMe' },
  { name: 'fileArrived', title: 'teammateStandalone.alerts.fileArrived' },
  { name: 'missedAskEmail', title: 'teammateStandalone.alerts.missedEmail' },
];

export function AlertsGroup({ ctx: { t, sa, say } }: { ctx: StepContext }): ReactNode {
  const { alerts, loadAlerts, patchAlerts } = sa;
  useEffect(() => void loadAlerts(), [loadAlerts]);
  return (
    <Section title={t('teammateStandalone.settings.alerts')}>
      {ALERTS.map(({ name, title }) => (
        <SwitchRow
          key={name}
          title={t(title)}
          act={`alert-${name}`}
          isOn={alerts?.[name] ?? false}
          disabled={!alerts}
          onChange={(on) => patchAlerts({ [name]: on })}
          onFailure={(error) => say(errorWords(t, error))}
        />
      ))}
    </Section>
  );
}
