// Whether the program begins with the computer, so that files can be asked for before anybody has opened it.
import { type ReactNode, useId } from 'react';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { Row } from '../../../core/kit/rows/rows.tsx';
import { createStore, useStore } from '../../../core/store.ts';
import { setStartsAtLogin } from '../../companion/status/menubar-prefs.ts';
import { sayInScreen } from '../../thread/screen/use-thread-env.ts';
import { LoginPicture } from '../pictures/scenes.tsx';
import { StepFoot, StepPage, type StepProps } from './step-page.tsx';

/** Whoever comes back to the step finds what they have chosen. */
const startsAtLogin = createStore(true);

export function LoginItemStep({ t, env, end }: Pick<StepProps, 't' | 'env' | 'end'>): ReactNode {
  const id = useId();
  const isOn = useStore(startsAtLogin);
  const go = (): void => {
    setStartsAtLogin(isOn).catch(() => sayInScreen(env.t('teammate.w3.menubar.settings.loginFailed')));
    end();
  };
  const label = t('tmo.login.switch');
  return (
    <>
      <StepPage picture={<LoginPicture />} title={t('tmo.login.title')}>
        <div className="ds-rows">
          <Row
            title={label}
            sub={t('tmo.login.switchSub')}
            labels={id}
            control={<Switch id={id} isOn={isOn} label={label} onChange={startsAtLogin.set} />}
          />
        </div>
      </StepPage>
      <StepFoot go={t('tmo.login.continue')} onGo={go} note={t('tmo.login.note')} />
    </>
  );
}
