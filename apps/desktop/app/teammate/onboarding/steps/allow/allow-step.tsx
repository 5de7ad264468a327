// What the system has to allow, asked for in one go. Nothing of it is needed to go on.
import type { ReactNode } from 'react';
import type { Translate } from '../../../../core/words/translate.ts';
import { QuestionPicture } from '../../pictures/scenes.tsx';
import { useSummonKeyCap } from '../../setup/key-cap.ts';
import { type PermBridge, permBridge } from '../../setup/perm-bridge.ts';
import { PermissionRows } from '../../setup/permission-rows.tsx';
import { StepFoot, StepPage } from '../step-page.tsx';
import { isOn, type PermMoment, rowsFor } from './permissions.ts';
import { usePermissionWalk } from './use-permission-walk.ts';

export interface AllowStepProps {
  t: Translate;
  where: PermMoment;
  onEnd(): void;
  bridge?: PermBridge;
}

/**
 * Shows the permissions that are still open and starts one walk through them. On first run the
 * list gets a page with a picture; later it stands alone, but the foot is the same. Both skipping
 * and continuing call onEnd, whatever the system has allowed.
 */
export function AllowStep({ t, where, onEnd, bridge = permBridge }: AllowStepProps): ReactNode {
  const keyCap = useSummonKeyCap();
  const walk = usePermissionWalk(bridge);
  const { state, walked, walking } = walk;
  // Empty until the first report has been read, and a system without such permissions stays empty.
  const rows = state ? rowsFor(state.platform, state.statuses, where, state.memory) : [];
  // Everything but "on" is open, also "denied" and "needs-restart". With photos denied and the
  // alerts on, only photos is walked through.
  const open = rows.filter(({ id }) => !isOn(state?.statuses[id])).map(({ id }) => id);
  // A finished walk is over even if something was refused, so nobody is held here. No rows means
  // over as well, which is also the case before the first report.
  const isOver = walked || open.length === 0;
  const list = <PermissionRows t={t} rows={rows} walk={walk} keyCap={keyCap} />;
  return (
    <>
      {where === 'later' ? (
        list
      ) : (
        <StepPage
          picture={<QuestionPicture no={t('tmo.perm2.no')} yes={t('tmo.perm2.yes')} />}
          title={t('tmo.perm2.title')}
          line={t('tmo.perm2.lede')}
        >
          {list}
        </StepPage>
      )}
      {isOver ? (
        <StepFoot go={t('tmo.continue')} onGo={onEnd} />
      ) : (
        <StepFoot
          go={t('tmo.perm2.go')}
          busy={walking}
          onGo={() => void walk.walk(open)}
          skip={t('tmo.skip')}
          onSkip={onEnd}
        />
      )}
    </>
  );
}
