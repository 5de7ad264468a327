// Whether the program begins with the computer, so that files can be asked for while its window is closed.
import { type ReactNode, useId, useState } from 'react';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { Row } from '../../../core/kit/rows/rows.tsx';
import { LoginPicture } from '../pictures/scenes.tsx';
import type { Ot } from '../words.ts';
import { StepFoot, StepPage } from './step-page.tsx';

export function LoginItemStep({ ot, onDone }: { ot: Ot; onDone(on: boolean): void }): ReactNode {
  const id = useId();
  const [isOn, setOn] = useState(true);
  const label = ot('tmo.login.switch');
  return (
    <>
      <StepPage picture={<LoginPicture />} title={ot('tmo.login.title')}>
        <div className="ds-rows">
          <Row
            title={label}
            sub={ot('tmo.login.switchSub')}
            labels={id}
            control={<Switch id={id} isOn={isOn} label={label} onChange={setOn} />}
          />
        </div>
      </StepPage>
      <StepFoot go={ot('tmo.login.continue')} onGo={() => onDone(isOn)} note={ot('tmo.login.note')} />
    </>
  );
}
