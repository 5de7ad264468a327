// The browser asks anew for the shared folders at each visit, unless it is told that it needn't.
import { type ReactNode, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { SeamEnv } from '../layer/seam-env.ts';
import { QuestionPicture } from '../pictures/scenes.tsx';
import { StepFoot, StepPage, type StepProps } from './step-page.tsx';

const log = createLogger('tm-onboard');

export function PermissionStep({ env, t, context, end }: StepProps): ReactNode {
  const [isBusy, setBusy] = useState(false);
  const [no, yes] = [t('tmo.permission.no'), t('tmo.permission.yes')];
  const isDenied = context.access === 'denied';

  async function goOn(): Promise<void> {
    setBusy(true);
    if (context.access === 'prompt') await restoreFolders(env);
    end({ access: 'granted' });
  }

  return (
    <>
      <StepPage
        picture={<QuestionPicture no={no} yes={yes} />}
        title={t('tmo.permission.title')}
        line={t(isDenied ? 'tmo.permission.denied' : 'tmo.permission.line', { button: yes })}
      />
      <StepFoot go={t('tmo.continue')} busy={isBusy} onGo={() => void goOn()} />
    </>
  );
}

/** One after another: the browser asks for each. One that is refused holds up no other. */
export async function restoreFolders({ host, tm }: Pick<SeamEnv, 'host' | 'tm'>): Promise<void> {
  for (const { path, permission } of tm.state.folders) {
    if (permission !== 'prompt') continue;
    try {
      await host.requestFolderPermission?.(path);
    } catch (error) {
      log.warn('[tm-onboard] restore failed', { code: errCode(error) });
    }
  }
}
