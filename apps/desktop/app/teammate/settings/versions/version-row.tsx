// Which version this is, and what can be done when there is a newer one.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { type NativeShellInfo, nativeCall } from '../../../core/phone/bridge.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from '../you/setting-row.tsx';
import { DesktopVersionRow } from './desktop-version-row.tsx';
import { useHealth } from './health.ts';
import { phoneUpdate } from './phone-update.ts';
import { shellInfo } from './shell-info.ts';
import { loadedWebBuild, shortBuild, webReloadDue } from './web-build.ts';

/**
 * The order decides: a computer gets its own row before `alone` is looked at, and a phone's
 * program is looked for only when neither holds.
 */
export function VersionRow({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, host, onComputer, alone } = ctx;
  if (onComputer) return <DesktopVersionRow t={t} updates={host.updates} />;
  if (alone) return null;
  const info = shellInfo();
  return info ? <PhoneVersionRow t={t} info={info} /> : <WebVersionRow t={t} />;
}

/**
 * Compares the build this page began with to the one the service has now, and offers a reload when
 * they differ.
 */
export function WebVersionRow({ t }: { t: Translate }): ReactNode {
  const health = useHealth();
  // Asked only once there is a reading, because that reading may be what tells the page its build.
  // Until then the title has no version and no reload is offered.
  const loaded = health && loadedWebBuild();
  const version = shortBuild(loaded);
  // Compares the full builds. The seven characters of `version` are for the title alone, as two
  // builds could begin alike.
  const isDue = webReloadDue(loaded, health?.version ?? null);
  return (
    <SettingRow
      title={
        version ? t('teammate.app.update.webVersion', { version }) : t('teammate.app.update.webVersionBare')
      }
      sub={
        <span aria-live="polite">
          {t(isDue ? 'teammate.app.update.webNew' : 'teammate.app.update.webCurrent')}
        </span>
      }
      control={
        isDue && (
          <Button look="primary" testId="version-reload" onClick={() => location.reload()}>
            {t('teammate.app.update.reload')}
          </Button>
        )
      }
    />
  );
}

/**
 * Sets the program's version against the release for its own platform, and offers the store when
 * that one is newer.
 */
export function PhoneVersionRow({ t, info }: { t: Translate; info: NativeShellInfo }): ReactNode {
  const { shell: version, build, platform } = info;
  // Undefined until the health is read, and also where the service doesn't name both platforms.
  const release = useHealth()?.phones?.[platform];
  const update = phoneUpdate(version, release);
  const isApple = platform === 'ios';
  const news = isApple ? 'teammate.app.update.phoneNewIos' : 'teammate.app.update.phoneNewAndroid';
  const go = isApple ? 'teammate.app.update.phoneUpdateIos' : 'teammate.app.update.phoneUpdateAndroid';
  const open = ({ storeUrl }: { storeUrl: string }): void => {
    // When the program around the page refuses the call, the page itself goes to the store.
    nativeCall('openExternal', { url: storeUrl }).catch(() => location.assign(storeUrl));
  };
  // The line has three cases: news when there is an update, 'phoneCurrent' when a latest version
  // is known and there is no update, and nothing when none is known. So a service that can't be
  // read never makes the phone look current.
  return (
    <SettingRow
      title={
        build
          ? t('teammate.app.update.phoneVersion', { version, build })
          : t('teammate.app.update.appVersion', { version })
      }
      sub={
        update ? t(news, { version: update.newer }) : release?.latest && t('teammate.app.update.phoneCurrent')
      }
      control={
        update && (
          <Button look="primary" testId="version-store" onClick={() => open(update)}>
            {t(go)}
          </Button>
        )
      }
    />
  );
}
