// Somebody asks for a value, such as a tax number. It can go by itself, without its file.

import { type ReactNode, useId, useRef } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { splitPickRef } from '#shared/teammate/sealed/opening/pick-ref.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { openFailureWords } from '../../../summon/answers/open-failure.ts';
import { fieldInlineKey } from '../../answers/field-words.ts';
import { Head } from '../../answers/head.tsx';
import type { OwnerAnswerView } from '../../answers/owner-answer-view.ts';
import { Preview } from '../../answers/preview.tsx';
import type { AnswerChoice } from '../../answers/use-answer-choice.ts';
import { useLifted } from '../../answers/use-lifted.ts';
import { firstOf } from '../../people/names.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import { receiverName } from '../choose/receiver.ts';
import type { DockProps } from '../pieces/dock-props.ts';
import { SendFailed } from '../pieces/send-failed.tsx';
import { SendFoot } from '../pieces/send-foot.tsx';
import { setSendTime } from '../pieces/send-time.ts';
import { Shell } from '../pieces/shell.tsx';
import { useArmed } from '../pieces/use-armed.ts';
import { useDecision } from '../pieces/use-decision.ts';
import { AnswerNotes } from './answer-notes.tsx';
import { AnswerOptions } from './answer-options.tsx';
import { EditValue } from './edit-value.tsx';

/**
 * The choice has to be made from the same view that is passed as av, as ValueOrFile does: the dock
 * compares av.state.preselect with ch.selected and takes its answers from av.
 */
export interface NumberDockProps extends DockProps {
  offer: OfferPlaintext | null;
  av: OwnerAnswerView;
  ch: AnswerChoice;
  /** Sending the file instead. */
  otherWay?: ReactNode;
}

const log = createLogger('teammate');

/**
 * Joins the choice in ch to the decision: the options and the edit field change ch, canSend and
 * isArmed are worked out from it at each render, and both buttons of the foot go through run.
 */
export function NumberDock(props: NumberDockProps): ReactNode {
  const { r, env, isNew, keyBlocked, offer, av, ch, otherWay } = props;
  const { t, tm, host } = env;
  const labelId = useId();
  // Three places that useLifted connects: the value and the pill inside Preview, and the mark in
  // the chosen option's quote. They are empty while nothing is chosen, hence the flag passed along
  // with them.
  const [value, mark, pill] = [
    useRef<HTMLElement>(null),
    useRef<HTMLElement>(null),
    useRef<HTMLDivElement>(null),
  ];
  const { decide, isBusy, leaving } = useDecision(props);
  const { current, choice } = ch;
  useLifted(value, mark, pill, current !== null);
  // A correction ends this state even if the selected row is still the preselected one, because
  // the text is then no longer what was offered.
  const isChosenInAdvance = av.state.kind === 'answers' && av.state.preselect === ch.selected && !ch.edited;
  // The string changes when another answer becomes current, and also when the same aref comes back
  // with another value. A plain array would be a new object at each render; the string stays equal
  // while its parts do. With nothing current it is "[null,null]".
  const isArmed = useArmed(JSON.stringify([current?.aref, current?.value]), !isChosenInAdvance);
  const name = receiverName(r, env);
  const answers = av.state.kind === 'answers' ? av.state.answers : [];
  // An emptied field sends nothing, and never what stood in it before.
  const canSend = choice !== null && choice.answer.edited !== '' && !keyBlocked;

  // The guards hold for sending alone, so a decline goes through with a blocked key or with
  // nothing chosen. They are repeated here although the foot gets the same flags, and the non-null
  // marks on choice below rest on canSend having been checked.
  async function run(decision: AskDecision): Promise<void> {
    const isSend = decision === 'send';
    if (isSend && (!canSend || !isArmed)) return;
    await decide({
      decision,
      async tell() {
        // A decline names neither a file nor an answer, but still hands over the offer it was
        // decided on.
        if (!isSend) return tm.actions.decide(r, decision, null, offer, null);
        // Has to finish before the decision goes out; if it fails, the decision isn't made at all.
        await setSendTime(host, r, null);
        // The ref, the offer and the answer come from the render in which run was made, so an
        // offer that arrives during the wait above can't slip in under the person's press.
        return tm.actions.decide(r, decision, choice!.ref, offer, choice!.answer);
      },
      // The words for the field, never the value.
      note: isSend ? { number: t(fieldInlineKey(av.field)) } : undefined,
      log: '[teammate-decide] number failed',
      facts: { decision },
      inSendWords: true,
    });
  }

  return (
    <Shell
      isNew={isNew}
      leaving={leaving}
      labelId={labelId}
      target={r.target.id}
      keyBlocked={keyBlocked}
      takesKeyboard={props.takesKeyboard}
      foot={
        <>
          {otherWay}
          <SendFoot
            isBusy={isBusy}
            send={choice ? t('teammate.thread.sendTo', { name }) : t('teammate.answer.pick')}
            canSend={canSend}
            isArmed={isArmed}
            onSend={() => void run('send')}
            onDecline={() => void run('decline')}
          />
        </>
      }
    >
      <SendFailed r={r} env={env} />
      <h2 id={labelId}>
        {t(answers.length > 1 ? 'teammate.answer.whichQ' : 'teammate.answer.sendQ', { name })}
      </h2>
      <Head view={av} party={av.party} />
      <AnswerOptions
        answers={answers}
        ch={ch}
        env={env}
        labelId={labelId}
        isBusy={isBusy}
        markRef={mark}
        openerOf={(key) => openerOf(key, offer, env)}
      />
      {current && (
        <>
          <EditValue key={current.aref} answer={current} ch={ch} env={env} isBusy={isBusy} />
          <Preview
            answer={current}
            ch={ch}
            requester={name}
            owner={firstOf(tm.state.me?.displayName ?? '')}
            valueRef={value}
            pillRef={pill}
          />
        </>
      )}
      <AnswerNotes av={av} name={r.scope === 'self' ? null : name} env={env} />
    </Shell>
  );
}

/** Opens the file in which a value was found, if it lies on this computer. */
export function openerOf(
  key: string,
  offer: OfferPlaintext | null,
  { host: { mine }, tm, t, say }: Pick<ThreadEnv, 'host' | 'tm' | 't' | 'say'>,
): (() => void) | null {
  const here = tm.state.device?.id;
  // A key that names no device counts as lying on the offer's own one. If the offer comes from
  // "one" and the key has no device, the file opens on "one" and gets null on "two".
  const { agentDeviceId = offer?.agentDeviceId, ref } = splitPickRef(key);
  // Null makes the option show the file's name as plain text instead of a button. That is also the
  // outcome while this device's id isn't known yet.
  if (!mine || !here || !offer || agentDeviceId !== here || !ref) return null;
  // A failed view is caught here, since the button doesn't wait for it: the log gets the error's
  // code, and the person gets words for it.
  return () => {
    mine.view(ref).catch((failure: unknown) => {
      log.warn('[answer-file] view failed', { code: errCode(failure) });
      say(openFailureWords(failure, t));
    });
  };
}
