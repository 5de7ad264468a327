// The person picks which of the found files goes to whoever asked.
import { FileText } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { teammateMoments } from '../extensions/registry.ts';
import { dockRows } from '../view-model/verdict.ts';
import type { DockProps } from './pieces/dock-props.ts';
import { Shell } from './pieces/shell.tsx';

/**
 * Picks at most one file. Both answers run through `deciding`, so its busy state blocks the second
 * button while the first is being answered; "not here" needs neither a choice nor a usable key.
 */
export function ChooseDock({ r, env, isNew, onFold, keyBlocked }: DockProps): ReactNode {
  const { t, tm } = env;
  const labelId = useId();
  const slot = tm.state.offers[r.target.id];
  // Until the offer is opened there is no offer and no rows: the list is empty and only "not here"
  // can be pressed.
  const offer = slot?.state === 'opened' ? slot.offer : null;
  const rows = offer ? dockRows(offer) : [];
  // A single file is chosen beforehand, so one press sends it; with two or more the person has to
  // choose. Worked out at the first render only.
  const [choice, setChoice] = useState<string | null>(rows.length === 1 ? rows[0]!.ref : null);
  const [leaving, setLeaving] = useState(false);
  const name = r.requester.displayName;
  // Looked up in the present rows. A chosen `ref` that is no longer among them gives undefined,
  // which disables sending.
  const picked = rows.find(({ ref }) => ref === choice);

  const deciding = useAction(
    'teammate-decide',
    async (decision: AskDecision) => {
      const [target, isSend] = [r.target.id, decision === 'send'];
      // The dock starts to leave before the service has answered. The `catch` below brings it
      // back, so both belong together.
      setLeaving(true);
      if (isSend) teammateMoments.liftOff(target);
      try {
        const answer = await tm.actions.decide(r, decision, isSend ? picked?.ref : null, offer);
        // "stale" is an answer and not an error: somebody has answered already. The person is
        // told, the lift-off is released as nothing went, and the dock still folds below.
        if (answer === 'stale') env.say(t('teammate.requests.alreadyAnswered'));
        if (answer === 'stale' && isSend) teammateMoments.releaseLiftOff(target);
        // What didn't go has no name.
        const went = isSend && answer !== 'stale' && picked;
        // The title and `ref` are passed on only for a file that went. For "not-here" or a stale
        // send this is undefined.
        env.decided(target, decision, went ? { title: picked.name, ref: picked.ref } : undefined);
        onFold(target);
      } catch (error) {
        setLeaving(false);
        if (isSend) teammateMoments.releaseLiftOff(target);
        // Thrown on after the dock is back, so that `useAction` sees the failure and can give its
        // words; swallowed here, it would count as done.
        throw error;
      }
    },
    t('teammate.requests.decideFailed'),
    { inNotice: true },
  );

  return (
    <Shell
      isNew={isNew}
      leaving={leaving}
      labelId={labelId}
      target={r.target.id}
      foot={
        <>
          <Button disabled={deciding.isBusy} onClick={() => void deciding.run('not-here')}>
            {t('teammate.thread.menu.notHere')}
          </Button>
          <Button
            look="primary"
            busy={deciding.isBusy}
            disabled={!picked || keyBlocked}
            testId="teammate-send"
            onClick={() => void deciding.run('send')}
          >
            {picked ? t('teammate.thread.sendTo', { name }) : t('teammate.thread.pickToSend')}
          </Button>
        </>
      }
    >
      <h2 id={labelId}>
        {t(rows.length === 1 ? 'teammate.thread.sendThisQ' : 'teammate.thread.whichOneQ', { name })}
      </h2>
      <div className="tt-options" role="radiogroup" aria-labelledby={labelId}>
        {rows.map((row) => (
          <label key={row.ref} className="tt-option" data-chosen={row.ref === choice || undefined}>
            <input
              type="radio"
              name={labelId}
              checked={row.ref === choice}
              onChange={() => setChoice(row.ref)}
            />
            <FileText size={18} aria-hidden="true" />
            <span>
              <bdi>{row.name}</bdi>
              <small>
                <bdi>{row.folder}</bdi>
              </small>
            </span>
          </label>
        ))}
      </div>
    </Shell>
  );
}
