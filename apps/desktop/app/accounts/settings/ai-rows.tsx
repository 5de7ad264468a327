// Where the person's words may go when Vyr works for them.
import { type ReactNode, useEffect, useState } from 'react';
import { aiSharingAllowed, setAiSharing, useAiConsent } from '../../core/consent/ai-sharing.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { Row, Section } from '../../core/kit/rows/rows.tsx';
import { packIn, readPrivateSetup } from '../../core/private-mode/setup-state.ts';
import {
  isPrivateModeOn,
  privateModeAvailable,
  refreshDeviceModelReady,
  setPrivateModeOn,
  subscribeDeviceModelReady,
} from '../../core/private-mode/switch.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export function AiSharingGroup(): ReactNode {
  const { t } = useTranslation();
  const { allowed, at } = useAiConsent();
  const [isBusy, setBusy] = useState(false);
  useEffect(() => void aiSharingAllowed(), []);
  const set = async (isAllowed: boolean): Promise<void> => {
    setBusy(true);
    await setAiSharing(isAllowed);
    setBusy(false);
  };
  const date = (locale: string): string =>
    new Date(at!).toLocaleDateString(locale, { year: 'numeric', month: 'long', day: 'numeric' });
  const help = allowed && at ? t('settings.aiSharing.onHelp', { date }) : t('settings.aiSharing.offHelp');
  return (
    <Section title={t('settings.aiSharing.title')}>
      <Row
        title={t(allowed ? 'settings.aiSharing.on' : 'settings.aiSharing.off')}
        sub={help}
        control={
          allowed !== null && (
            <Button
              look={allowed ? 'outline' : 'primary'}
              disabled={isBusy}
              testId="ai-sharing"
              onClick={() => void set(!allowed)}
            >
              {t(allowed ? 'settings.aiSharing.withdraw' : 'settings.aiSharing.allow')}
            </Button>
          )
        }
      />
    </Section>
  );
}

export function PrivateModeRow(): ReactNode {
  const { t } = useTranslation();
  const isAvailable = privateModeAvailable();
  const [isOn, setOn] = useState(isPrivateModeOn);
  const [isReady, setReady] = useState(false);
  /** Null: nobody can say. */
  const [isInstalled, setInstalled] = useState<boolean | null>(null);
  useEffect(() => {
    if (!isAvailable) return;
    let isShown = true;
    const end = subscribeDeviceModelReady((ready) => isShown && setReady(ready));
    void readPrivateSetup().then((status) => {
      const state = packIn(status, 'text')?.state;
      if (isShown && state && state !== 'unsupported') setInstalled(state === 'installed');
    });
    return () => {
      isShown = false;
      end();
    };
  }, [isAvailable]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a model that was fetched just now may be ready.
  useEffect(() => {
    if (!isAvailable) return;
    let isShown = true;
    void refreshDeviceModelReady().then((ready) => isShown && setReady(ready));
    return () => {
      isShown = false;
    };
  }, [isAvailable, isInstalled]);
  if (!isAvailable) return null;

  const help = isReady
    ? 'privateMode.ready'
    : isInstalled === null
      ? null
      : isInstalled
        ? 'deviceModel.starting'
        : 'privateSetup.notSet';
  const toggle = async (next: boolean): Promise<void> => {
    await setPrivateModeOn(next);
    setOn(isPrivateModeOn());
  };
  return (
    <Section>
      <Row
        title={t('privateMode.label')}
        sub={
          help && (
            <span key={help} className="st-swap">
              {t(help)}
            </span>
          )
        }
        control={
          <Switch
            isOn={isOn}
            label={t('privateMode.label')}
            testId="settings-private-mode"
            onChange={(next) => void toggle(next)}
          />
        }
      />
    </Section>
  );
}
