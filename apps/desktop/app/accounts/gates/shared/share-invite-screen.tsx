// The page of a shared folder for somebody without an account: a name and a password, and the folder is open.

import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import type { ShareInviteContext } from '#shared/service/gates.ts';
import { useBranding } from '../../../core/account/branding.ts';
import { addressQuery } from '../../../core/address/address-bar.ts';
import { QuietField, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { ConsentLine } from '../../frame/consent-line.tsx';
import { type GuestLeaveAnswer, GuestLeaveAsk } from '../../guests/guest-leave-ask.tsx';
import { problemText } from '../gate-request.ts';
import {
  GateButton,
  GateClockIcon,
  GateIcon,
  GateInviteIcon,
  GateNote,
  GateResult,
  GateShell,
  GateSpinner,
  GateSubtitle,
  GateTitle,
} from '../gate-shell.tsx';
import { gateToken } from '../gate-token.ts';
import { leaveByLink, leaveFor, signInAddress, signUpAddress } from '../gate-ways.ts';
import { InviteProblem } from '../invite-problem.tsx';
import {
  accountProblem,
  folderAddress,
  isGuestHere,
  type OpenShareInvite,
  openShareInvite,
  redeemShareInvite,
} from './share-invite.ts';
import './share-invite.css';

/**
 * Turns the token of a share invite into a new account and an open folder. A missing token ends at
 * a problem page; otherwise the invite and the question whether a guest is here are asked
 * together. An open invite leads to the form, with a question on top for guests, and a consumed or
 * expired one leads to a page that points to signing in or back to the app. Sending the form makes
 * the account through redeemShareInvite and leaves for the folder's address, so nothing here has
 * to show a success.
 */
export function ShareInviteScreen(): ReactNode {
  const token = gateToken(addressQuery().get('token'));
  return token ? (
    <Invite token={token} />
  ) : (
    <InviteProblem testId="share-invite" error={null} otherwise="shareInvite.error.missingToken" />
  );
}

function Invite({ token }: { token: string }): ReactNode {
  const { t } = useTranslation();
  const otherwise = 'shareInvite.error.network';
  const open = async () => {
    // Neither needs the other, so they run side by side. A failed request for the user counts as
    // "no guest", so it doesn't keep the invite from opening.
    const [opened, isGuest] = await Promise.all([openShareInvite(token), isGuestHere()]);
    return { ...opened, isGuest };
  };
  const { answer, failure, reason } = useAnswer('share-invite', token, open, t(otherwise));
  // The reason is the error itself, so the problem page can tell a refused link from a service
  // that couldn't be reached. The key is for errors that bring no words of their own.
  if (failure !== null) return <InviteProblem testId="share-invite" error={reason} otherwise={otherwise} />;
  if (!answer) return <GateSpinner />;
  const { state, context, isGuest } = answer;
  return state === 'open' ? (
    <>
      <NewAccountForm token={token} context={context} />
      {isGuest && <GuestsPages />}
    </>
  ) : (
    <Over state={state} context={context} />
  );
}

/** They can be kept first, with an account of the guest's own. */
function GuestsPages(): ReactNode {
  const { t } = useTranslation();
  const [isAsked, setAsked] = useState(true);
  // "leave" just closes the question and uncovers the form that is already rendered beneath it.
  // "keep" goes to signing up, and any other answer goes to the app; neither touches the invite.
  const answer = (given: GuestLeaveAnswer): void => {
    setAsked(false);
    if (given !== 'leave') leaveFor(given === 'keep' ? signUpAddress() : '/app');
  };
  return (
    isAsked && (
      <GuestLeaveAsk
        body={t('shareInvite.guestBody')}
        leaveLabel={t('shareInvite.guestLeave')}
        onAnswer={answer}
      />
    )
  );
}

function NewAccountForm({ token, context }: { token: string; context: ShareInviteContext }): ReactNode {
  const { t, locale } = useTranslation();
  const [displayName, setName] = useState('');
  const [password, setPassword] = useState('');
  const [problem, setProblem] = useState('');
  const [isBusy, setBusy] = useState(false);
  // Guards against a second submit before the busy state has been rendered. Two sends would try to
  // redeem the same invite twice.
  const isSending = useRef(false);
  // Both inputs are described by the same problem element. It stays in the page while empty, so
  // the reference always has a target.
  const [nameId, passwordId, problemId] = [useId(), useId(), useId()];
  const { folderName = '', sharedBy, email } = context;

  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isSending.current) return;
    // The language that the page is shown in goes along and becomes the account's own.
    const account = { displayName, password, locale };
    const wrong = accountProblem(account);
    // Runs on every submit, so an old message disappears as soon as the fields pass. A blank name
    // is reported before a short password, and only one of the two is shown.
    setProblem(wrong ? t(wrong) : '');
    if (wrong) return;
    isSending.current = true;
    setBusy(true);
    try {
      // Success doesn't release the button: the form stays busy until the browser has left, as the
      // invite has been used by then.
      leaveFor(await redeemShareInvite(token, account, context));
    } catch (error) {
      // Only a failure opens the form again. What was typed is still in the state, so the person
      // can correct it and send once more.
      isSending.current = false;
      setBusy(false);
      setProblem(problemText(error, t, 'shareInvite.error.network'));
    }
  };
  // The form has noValidate, so the browser's own bubbles stay away and accountProblem does the
  // checking. The email is read-only and isn't sent with the account; as the "username" field it
  // lets a password manager store the new password under the right address.
  return (
    <GateShell testId="share-invite">
      <form className="gate-stack" onSubmit={(event) => void submit(event)} noValidate>
        <GateIcon>
          <GateInviteIcon />
        </GateIcon>
        <GateTitle>{t('shareInvite.title', { folder: folderName })}</GateTitle>
        <GateSubtitle>
          {sharedBy && `${t('shareInvite.by', { name: sharedBy })} `}
          {t('shareInvite.body')}
        </GateSubtitle>
        <div className="sv-fields">
          {email && (
            <QuietField label={t('auth.email')} htmlFor={`${nameId}-email`}>
              <input
                id={`${nameId}-email`}
                className={quietInputClass}
                type="email"
                autoComplete="username"
                value={email}
                readOnly
              />
            </QuietField>
          )}
          <QuietField label={t('shareInvite.name')} htmlFor={nameId}>
            <input
              id={nameId}
              className={quietInputClass}
              autoComplete="name"
              value={displayName}
              aria-describedby={problemId}
              onChange={(event) => setName(event.target.value)}
            />
          </QuietField>
          <QuietField label={t('shareInvite.password')} htmlFor={passwordId}>
            <input
              id={passwordId}
              className={quietInputClass}
              type="password"
              autoComplete="new-password"
              value={password}
              aria-describedby={problemId}
              onChange={(event) => setPassword(event.target.value)}
            />
          </QuietField>
        </div>
        <div id={problemId} className="sv-problem">
          {problem && (
            <GateNote tone="rose" role="alert">
              {problem}
            </GateNote>
          )}
        </div>
        <GateButton type="submit" busy={isBusy}>
          {t('shareInvite.submit')}
        </GateButton>
        <ConsentLine className="sv-consent" />
        <a className="gate-link" href={signInAddress(folderAddress(context.folderPath))} onClick={leaveByLink}>
          {t('gate.haveAccount')}
        </a>
      </form>
    </GateShell>
  );
}

/** The link has served its time. Whoever has an account finds the folder there. */
function Over({
  state,
  context,
}: {
  /**
   * The state is part of a text key: "expired" reads shareInvite.expiredTitle. A new state needs a
   * title under its own name.
   */
  state: 'consumed' | 'expired';
  context: OpenShareInvite['context'];
}): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  // Without word from the service the person counts as not registered, and is told to ask for a
  // new link instead of being sent to sign in.
  const { alreadyRegistered = false, folderName, folderPath } = context;
  // An empty name falls back to the general words too, which a check for undefined alone would
  // miss.
  const folder = folderName || t('shareInvite.theFolder');
  return (
    <GateShell testId="share-invite">
      <GateResult
        tone="amber"
        icon={<GateClockIcon />}
        title={t(`shareInvite.${state}Title`)}
        body={t(alreadyRegistered ? 'shareInvite.signInBody' : 'shareInvite.askAgainBody', { folder })}
        {...(alreadyRegistered
          ? { primary: { label: t('shareInvite.signIn'), href: signInAddress(folderAddress(folderPath)) } }
          : { secondary: { label: t('gate.openApp', { brand: name }), href: '/app' } })}
      />
    </GateShell>
  );
}
