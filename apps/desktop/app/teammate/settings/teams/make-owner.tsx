// Asks before the team gets another owner.
import type { ReactNode } from 'react';
import type { TeamPerson } from '#shared/teammate/records/teams.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { errorWords } from '../stack/error-words.ts';
import type { BuildStep, StepContext } from '../stack/step-context.ts';
import { goneStep } from './gone-step.tsx';
import './teams.css';

/**
 * Looks the person up among the team's people and asks for a confirmation, or shows goneStep()
 * where they aren't found. Confirming hands the team over, reports it and puts the people list in
 * place of this step. A failure keeps the step open and appears in it, in the words of
 * errorWords().
 */
export const makeOwnerStep: BuildStep = (ctx, userId) => {
  const p = ctx.sa.people?.find((one) => one.userId === userId);
  if (!p) return goneStep(ctx);
  const title = ctx.t('teammateStandalone.owner.title', { name: p.displayName });
  return { title, body: <MakeOwner ctx={ctx} p={p} /> };
};

export function MakeOwner({ ctx, p }: { ctx: StepContext; p: TeamPerson }): ReactNode {
  const { t, sa, say, back, replace } = ctx;
  const name = p.displayName;
  const handOver = useAction(
    'team-owner',
    async () => {
      // Must come first and be awaited: when it fails, neither the message nor the change of step
      // below may happen.
      await sa.makeOwner(p.userId);
      say(t('teammateStandalone.owner.done', { name }));
      // Swaps only the top step, so the ones below stay open. If this step was left in the
      // meantime, the stack isn't moved, though the message has been shown.
      replace('people');
    },
    (error) => errorWords(t, error),
  );
  return (
    <div className="tp-step">
      <p>{t('teammateStandalone.owner.lede')}</p>
      {handOver.failure && (
        <p className="ds-problem" role="alert">
          {handOver.failure}
        </p>
      )}
      <div className="qd-foot">
        <Button onClick={back}>{t('teammateStandalone.common.cancel')}</Button>
        <Button
          look="primary"
          busy={handOver.isBusy}
          testId="make-owner-go"
          onClick={() => void handOver.run()}
        >
          {t('teammateStandalone.role.makeOwner')}
        </Button>
      </div>
    </div>
  );
}
