// Blocks somebody from their page, and takes it back.
import type { ReactNode } from 'react';
import type { TeamPerson } from '#shared/teammate/records/teams.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { Face } from '../../face.tsx';
import { BlockForm } from '../../thread/blocking/block-form.tsx';
import { useBlocks } from '../../thread/blocking/blocks-store.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { BuildStep, StepContext } from '../stack/step-context.ts';
import { goneStep } from './gone-step.tsx';
import './teams.css';

/**
 * Offers to block somebody or, if they are on the block list, to take it back. Blocking leads
 * through a step of its own, "confirm-block" with the person's id, where a form does the work;
 * unblocking happens in place. After either one the model is told to hide or show that person's
 * asks, so both have to stay in step with the store.
 */
type Person = Pick<TeamPerson, 'userId' | 'displayName' | 'avatarUrl' | 'isMe'>;

export function PersonBlockLine({ ctx, p }: { ctx: StepContext; p: Person }): ReactNode {
  const { t, tm, host, say, go } = ctx;
  const { store, list } = useBlocks(host);
  const name = firstOf(p.displayName);
  const unblock = useAction(
    'teammate-unblock',
    async () => {
      // The failure is told here because the action's own words for it are empty. It is thrown
      // again so that the asks don't come back and no success is reported.
      await store.unblock(p.userId).catch((error) => {
        say(t('teammate.block.unblockFailed', { name }));
        throw error;
      });
      tm.actions.showAsksFrom(p.userId);
      say(t('teammate.block.unblocked', { name }));
    },
    '',
  );
  // Stands below the hooks, since React needs the same hooks to run at each render.
  if (p.isMe || !store.supported) return null;
  // While the list isn't there yet, the person counts as not blocked and the button to block is
  // shown.
  if (!list?.some(({ userId }) => userId === p.userId)) {
    return (
      <p className="tp-block">
        <Button testId="person-block" onClick={() => go(`confirm-block:${p.userId}`)}>
          {t('teammate.block.blockName', { name })}
        </Button>
      </p>
    );
  }
  return (
    <p className="tp-block">
      {t('teammate.block.blocked')} ·
      <Button testId="person-unblock" disabled={unblock.isBusy} onClick={() => void unblock.run()}>
        {t('teammate.block.unblock')}
      </Button>
    </p>
  );
}

/**
 * Looks the person up anew by the id from the step's name, as the step may have been opened from
 * an address, before the people were read. goneStep() then shows that they are being waited for,
 * or that they are gone.
 */
export const ConfirmBlockStep: BuildStep = (ctx, userId) => {
  const p = ctx.sa.people?.find((one) => one.userId === userId);
  if (!p) return goneStep(ctx);
  const title = ctx.t('teammate.block.title', { name: firstOf(p.displayName) });
  return { title, body: <ConfirmBlock ctx={ctx} p={p} /> };
};

export function ConfirmBlock({ ctx, p }: { ctx: StepContext; p: Person }): ReactNode {
  const { t, tm, host, say, back } = ctx;
  const { store } = useBlocks(host);
  const { userId, displayName, avatarUrl } = p;
  return (
    <div className="tp-step">
      <Face name={displayName} id={userId} url={avatarUrl} size="lg" />
      <BlockForm
        person={{ userId, displayName, avatarUrl }}
        store={store}
        onCancel={back}
        onDone={({ reported }) => {
          // If the person has left this step by then, the asks are still hidden and the message
          // still appears, but back() does nothing, since StepSheet binds it to the step on top.
          tm.actions.hideAsksFrom(userId);
          say(
            t(reported ? 'teammate.block.doneReported' : 'teammate.block.done', { name: firstOf(displayName) }),
          );
          back();
        }}
      />
    </div>
  );
}
