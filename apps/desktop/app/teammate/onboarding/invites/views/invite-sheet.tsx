// Invites people into a team: by mail, or by a link that the person sends on themselves.
import { Check, Link, Plus } from 'lucide-react';
import { type ReactNode, useId, useRef } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { quietInputClass } from '../../../../core/kit/dialogs/quiet-dialog.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import type { InviteCalls, MadeInvite } from '../invite-calls.ts';
import { ruleLine } from '../rule-line.ts';
import './invites.css';
import { useInviteSheet } from './use-invite-sheet.ts';

/**
 * The id can be that of a personal space. `teamOf` then gives the text for a new team as the name,
 * and the frame puts in the real id and name once an invitation has made the team.
 */
export interface InviteTeam {
  id: string;
  name: string;
}

export interface InviteSheetProps {
  team: InviteTeam | null;
  t: Translate;
  locale: string;
  say?: ((text: string) => void) | undefined;
  /** Whoever comes can ask for files of this computer. */
  shares: boolean;
  calls: InviteCalls;
  offline?: boolean;
  onMade?(invite: MadeInvite): void;
  onDone(): void;
  /** Stands below it. */
  after?: ReactNode;
}

/**
 * Keeps no invitation state itself: the address, the problem, the link and what was sent come from
 * `useInviteSheet`, and the buttons call its methods. `LinkPart` gets the same object, so mailing
 * and copying share one `busy`.
 */
export function InviteSheet(props: InviteSheetProps): ReactNode {
  const { team, t, shares, offline = false, onDone, after } = props;
  const field = useRef<HTMLInputElement>(null);
  const sheet = useInviteSheet(props, field);
  // `busy` names the work in hand: 'email' marks the send button and 'link' the copy button.
  // Either of them blocks "Another link", which asks for null.
  const { busy, problem, sent } = sheet;
  const [fieldId, problemId] = [useId(), useId()];
  // Without a connection or a team nothing can be made, so sending and copying are disabled. Done
  // isn't, so the sheet can still be left.
  const isOff = offline || !team;
  // What `uses` says goes before the rule. A rule with 10 uses and no days, and null for `uses`,
  // gives 7 days and 10 people; with neither known, no line is shown.
  const rule = ruleLine(sheet.rule, sheet.uses);
  return (
    <div className="ti-invite">
      <p className="ti-line">
        {t(shares ? 'teammateStandalone.invite.lineShares' : 'teammateStandalone.invite.line')}
      </p>
      {offline && (
        <p className="ti-problem" role="status">
          {t('teammateStandalone.err.offline')}
        </p>
      )}
      <form
        noValidate
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          // `noValidate` turns off the browser's own check, so an incomplete address such as
          // "nora@" gets as far as `send`, which can then show its own words.
          event.preventDefault();
          void sheet.send();
        }}
      >
        <label htmlFor={fieldId}>{t('teammateStandalone.invite.email')}</label>
        <div className="ti-with-button">
          <input
            ref={field}
            id={fieldId}
            className={quietInputClass}
            type="email"
            dir="ltr"
            autoComplete="off"
            placeholder={t('teammateStandalone.invite.emailHint')}
            value={sheet.email}
            aria-invalid={problem?.isAddress || undefined}
            aria-describedby={problem ? problemId : undefined}
            onChange={({ target }) => sheet.setEmail(target.value)}
          />
          <Button look="primary" type="submit" disabled={isOff} busy={busy === 'email'}>
            {t('teammateStandalone.invite.send')}
          </Button>
        </div>
      </form>
      {problem && (
        <p id={problemId} className="ti-problem" role="alert">
          {problem.words}
        </p>
      )}
      {sent.length > 0 && (
        <ul className="ti-sent">
          {sent.map(({ id, to, emailed }) => (
            <li key={id} data-failed={!emailed || undefined}>
              {emailed && <Check size={16} aria-hidden="true" />}
              <bdi>{to}</bdi>
            </li>
          ))}
        </ul>
      )}
      <LinkPart t={t} isOff={isOff} sheet={sheet} />
      {rule && <p className="ti-rule">{t(rule.key, rule.params)}</p>}
      {after}
      <div className="qd-foot">
        <Button
          look="outline"
          testId="invite-done"
          onClick={async () => {
            // Waits because `finish` first invites an address that still stands in the field.
            // Where it doesn't succeed, as with "nora@exam", the sheet stays open and shows the
            // problem.
            if (await sheet.finish()) onDone();
          }}
        >
          {t('teammateStandalone.invite.done')}
        </Button>
      </div>
    </div>
  );
}

interface LinkPartProps {
  t: Translate;
  isOff: boolean;
  /**
   * Follows the hook's return type, so a change there is checked here as well.
   */
  sheet: ReturnType<typeof useInviteSheet>;
}

function LinkPart({ t, isOff, sheet }: LinkPartProps): ReactNode {
  const { link, busy, isCopied, who } = sheet;
  const whoId = useId();
  // One button for both layouts below: alone after the "or" while there is no link, and beside the
  // link once there is one.
  const copy = (
    <Button
      look="outline"
      testId="invite-copy"
      disabled={isOff}
      busy={busy === 'link'}
      onClick={() => void sheet.copyLink()}
    >
      {isCopied ? <Check size={16} aria-hidden="true" /> : <Link size={16} aria-hidden="true" />}
      {t(isCopied ? 'teammateStandalone.invite.copyAgain' : 'teammateStandalone.invite.copy')}
    </Button>
  );
  if (!link) {
    return (
      <div className="ti-or">
        <span>{t('teammateStandalone.invite.or')}</span>
        {copy}
      </div>
    );
  }
  // The name is kept on blur. Pressing "Another link" takes the focus from the field first, so the
  // name is noted for the link shown before `copyLink(true)` puts a new one in its place.
  return (
    <div className="ti-link">
      <div className="ti-with-button">
        <input
          className={quietInputClass}
          readOnly
          dir="ltr"
          aria-label={t('teammateStandalone.invite.link')}
          value={link.url}
          onFocus={({ target }) => target.select()}
        />
        {copy}
      </div>
      <label htmlFor={whoId}>{t('teammateStandalone.invite.who')}</label>
      <div className="ti-with-button">
        <input
          id={whoId}
          className={quietInputClass}
          maxLength={80}
          autoComplete="off"
          placeholder={t('teammateStandalone.invite.whoHint')}
          value={who}
          onChange={({ target }) => sheet.setWho(target.value)}
          onBlur={sheet.keepWho}
        />
        <Button disabled={isOff || busy !== null} onClick={() => void sheet.copyLink(true)}>
          <Plus size={16} aria-hidden="true" />
          {t('teammateStandalone.invite.another')}
        </Button>
      </div>
    </div>
  );
}
