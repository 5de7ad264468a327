// The web client as an app of its own: the browser asks, or the step says where its menu has it.
import { type ReactNode, useState, useSyncExternalStore } from 'react';
import { LoginPicture } from '../pictures/scenes.tsx';
import { StepFoot, StepPage, type StepProps } from '../steps/step-page.tsx';
import type { InstallPath } from './install-path.ts';
import { installPathHere, installState, onInstallNews, promptInstall } from './install-watch.ts';

export function InstallStep({ t, end }: Pick<StepProps, 't' | 'end'>): ReactNode {
  const [isAsking, setAsking] = useState(false);
  // The question may come while the step is shown, and be answered in the browser's menu.
  useSyncExternalStore(onInstallNews, () => JSON.stringify(installState()));
  const path = installPathHere();
  const isInstalled = path.kind === 'installed';

  async function ask(): Promise<void> {
    setAsking(true);
    const answer = await promptInstall();
    setAsking(false);
    // The browser doesn't ask again, but its menu may still have it.
    if (answer !== 'unavailable') end({ installed: answer === 'accepted' });
  }

  return (
    <>
      <StepPage
        picture={<LoginPicture />}
        title={t(isInstalled ? 'tmo.install.done' : 'tmo.install.title')}
        line={t(path.kind === 'menu' ? `tmo.install.menu.${wordsFor(path)}` : 'tmo.install.line')}
      />
      {path.kind === 'prompt' || isAsking ? (
        <StepFoot
          go={t('tmo.install.go')}
          busy={isAsking}
          onGo={() => void ask()}
          skip={t('tmo.skip')}
          onSkip={() => end()}
        />
      ) : (
        <StepFoot go={t('tmo.continue')} onGo={() => end({ installed: isInstalled })} />
      )}
    </>
  );
}

/** On phones by Apple, all browsers have it in the same place. */
function wordsFor({ browser, os }: Extract<InstallPath, { kind: 'menu' }>): string {
  if (os === 'ios' || os === 'android') return os;
  return browser === 'safari' || browser === 'edge' ? browser : 'chrome';
}
