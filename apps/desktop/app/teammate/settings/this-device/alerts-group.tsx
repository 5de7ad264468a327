// What the person wants to be told of.
import { type ReactNode, useEffect } from 'react';
import type { TeammateAlerts } from '#shared/teammate/routes.ts';
import { Section } from '../../../core/kit/rows/rows.tsx';
import { mayNotify } from '../../companion/status/desktop-notices.ts';
import { invokeHere, useMenubarPrefs } from '../../companion/status/menubar-prefs.ts';
import { errorWords } from '../stack/error-words.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';
import { SensorySettingToggle } from './sensory-setting-toggle.tsx';

/**
 * `title` is the key of the words, not the words themselves.
 */
interface Alert {
  name: keyof TeammateAlerts;
  title: string;
}

/**
 * Two lists rather than one, because the row for the computer's own notices stands between them.
 */
const AT_ONCE: readonly Alert[] = [
  { name: 'askedMe', title: 'teammateStandalone.alerts.askedMe' },
  { name: 'fileArrived', title: 'teammateStandalone.alerts.fileArrived' },
];
const LATER: readonly Alert[] = [{ name: 'missedAskEmail', title: 'teammateStandalone.alerts.missedEmail' }];

export function AlertsGroup({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, sa, say } = ctx;
  const { alerts, loadAlerts, patchAlerts } = sa;
  // `void` keeps the promise from being returned: React would take it for the cleanup.
  useEffect(() => void loadAlerts(), [loadAlerts]);
  // Until the alerts are read, a row shows off and can't be switched, so no change starts from a
  // value nobody knows. A change sends just its own name, such as `{ askedMe: true }`, and leaves
  // the others out.
  const row = ({ name, title }: Alert): ReactNode => (
    <SwitchRow
      key={name}
      title={t(title)}
      act={`alert-${name}`}
      isOn={alerts?.[name] ?? false}
      disabled={!alerts}
      onChange={(on) => patchAlerts({ [name]: on })}
      onFailure={(error) => say(errorWords(t, error))}
    />
  );
  return (
    <Section title={t('teammateStandalone.settings.alerts')}>
      <SensorySettingToggle />
      {AT_ONCE.map(row)}
      <NotifyRow ctx={ctx} />
      {LATER.map(row)}
    </Section>
  );
}

/** Where the computer's own program keeps it. */
function NotifyRow({ ctx: { t, say } }: { ctx: StepContext }): ReactNode {
  // Without these preferences there is nothing to switch, and the row is left out.
  const { p, set } = useMenubarPrefs(invokeHere());
  if (!p) return null;
  return (
    <SwitchRow
      title={t('teammate.w3.menubar.settings.notify')}
      sub={t('teammate.w3.menubar.settings.notifySub')}
      act="notify"
      isOn={p.notify}
      onChange={async (on) => {
        // Switching off needs no permission. Switching on asks for it first, and when it is
        // refused nothing is set: `p.notify` stays as it was, and the person is told why.
        if (!on || (await mayNotify())) await set({ notify: on });
        else say(t('teammate.w3.menubar.settings.notifyDenied'));
      }}
    />
  );
}
