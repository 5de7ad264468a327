// What the system has to allow, asked for in one go. Nothing of it is needed to go on.
import type { ReactNode } from 'react';
import { QuestionPicture } from '../../pictures/scenes.tsx';
import { useSummonKeyCap } from '../../setup/key-cap.ts';
import { type PermBridge, permBridge } from '../../setup/perm-bridge.ts';
import { PermissionRows } from '../../setup/permission-rows.tsx';
import type { Ot } from '../../words.ts';
import { StepFoot, StepPage } from '../step-page.tsx';
import { isOn, type PermMoment, rowsFor } from './permissions.ts';
import { usePermissionWalk } from './use-permission-walk.ts';

export interface AllowStepProps {
  ot: Ot;
  where: PermMoment;
  onEnd(): void;
  bridge?: PermBridge;
}

export function AllowStep({ ot, where, onEnd, bridge = permBridge }: AllowStepProps): ReactNode {
  const keyCap = useSummonKeyCap();
  const walk = usePermissionWalk(bridge);
  const { state, walked, walking } = walk;
  const rows = state ? rowsFor(state.platform, state.statuses, where, state.memory) : [];
  const open = rows.filter(({ id }) => !isOn(state?.statuses[id])).map(({ id }) => id);
  const isOver = walked || open.length === 0;
  const list = <PermissionRows ot={ot} rows={rows} walk={walk} keyCap={keyCap} />;
  return (
    <>
      {where === 'later' ? (
        list
      ) : (
        <StepPage
          picture={<QuestionPicture no={ot('tmo.perm2.no')} yes={ot('tmo.perm2.yes')} />}
          title={ot('tmo.perm2.title')}
          line={ot('tmo.perm2.lede')}
        >
          {list}
        </StepPage>
      )}
      {isOver ? (
        <StepFoot go={ot('tmo.continue')} onGo={onEnd} />
      ) : (
        <StepFoot
          go={ot('tmo.perm2.go')}
          busy={walking}
          onGo={() => void walk.walk(open)}
          skip={ot('tmo.skip')}
          onSkip={onEnd}
        />
      )}
    </>
  );
}
