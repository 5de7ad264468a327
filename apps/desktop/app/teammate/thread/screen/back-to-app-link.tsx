import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { rememberFirstScreen } from '../../summon/folders/browser/first-screen.ts';

/** By the names under which browsers know them. */
export const OS_NAME = { mac: 'Mac', windows: 'Windows', linux: 'Linux' } as const;

/** For whoever chose the browser, and would rather have the app for their computer. */
export function BackToAppLink({ t, os }: { t: Translate; os: keyof typeof OS_NAME }): ReactNode {
  return (
    <Button className="tt-link" onClick={() => rememberFirstScreen({ choseBrowser: false })}>
      {t('teammate.firstRun.backToApp', { os: OS_NAME[os] })}
    </Button>
  );
}
