// Codes that let people in, each with a role, a label and a limit of its own. They are shown as QR codes, to be printed or
// held up.

import { type FormEvent, type ReactNode, useState } from 'react';
import type { JoinCodeRow, WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { QrCodeSvg } from '../../../core/kit/figures/qr-code.tsx';
import { showConfirmOverlay, showToast } from '../../../core/kit/notices/notices.ts';
import { Disclosure, Row, Section } from '../../../core/kit/rows/rows.tsx';
import { ask } from '../../../core/service/ask.ts';
import { linkForOthers } from '../../../core/service/link-for-others.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { RoleSelect, roleLabel } from '../role-select.tsx';
import { CopyLinkButton } from './copy-button.tsx';
import type { AccessDoor } from './use-access.ts';
import '../forms.css';

/**
 * Lists the join codes of a workspace, the last of the service's list on top, and has a folded
 * form that makes new ones. JoinCodes remembers which QR codes are open; the form passes the codes
 * it made up through `onMade`, so theirs open at once. Creating reloads the access settings, while
 * revoking only changes the status of the row already here. Both run through the door's `run`.
 */
const MOST_AT_ONCE = 20;

export interface JoinCodesProps {
  door: AccessDoor;
  roles: readonly WorkspaceRole[];
}

export function JoinCodes({ door, roles }: JoinCodesProps): ReactNode {
  const { t } = useTranslation();
  const [isAdding, setAdding] = useState(false);
  /** The codes whose QR code shows. */
  const [shown, setShown] = useState<ReadonlySet<string>>(new Set());
  const { access, busy, here, run, show } = door;

  const revoke = async ({ id }: JoinCodeRow): Promise<void> => {
    // The question comes before `run`, so the panel isn't kept busy while somebody thinks it over.
    const isSure = await showConfirmOverlay(t('access.revokeCodeMsg'), {
      title: t('access.revokeCodeTitle'),
      confirmLabel: t('access.revoke'),
      danger: true,
    });
    if (!isSure) return;
    await run(async () => {
      const code = { ...here, code: id };
      await ask('DELETE /workspaces/:workspace/invite-link/:code', code, { noRetry: true });
      // The row stays in the list and is only marked, so people can still see that the code
      // existed and how often it was used. Its buttons and QR code go away with the new status.
      show({ codes: access.codes.map((code) => (code.id === id ? { ...code, status: 'revoked' } : code)) });
      showToast(t('access.codeRevoked'), { kind: 'success' });
    }, 'access.failed');
  };
  const toggle = (id: string): void => {
    // React compares sets by identity, so a changed copy is needed for a new drawing. `delete`
    // returns false when the id wasn't there, and then it is added: with a open, toggling a gives
    // an empty set, toggling b gives a and b.
    const next = new Set(shown);
    if (!next.delete(id)) next.add(id);
    setShown(next);
  };

  return (
    <Section title={t('access.codes')} testId="join-codes">
      <Disclosure
        title={t('access.newCode')}
        sub={t('access.newCodeSub')}
        action={t('access.newCodeOpen')}
        isOpen={isAdding}
        onToggle={() => setAdding(!isAdding)}
      >
        <NewCodes door={door} roles={roles} onMade={(codes) => setShown(new Set(codes.map(({ id }) => id)))} />
      </Disclosure>
      {access.codes.toReversed().map((code) => {
        const { id, label, status } = code;
        // The QR code, the text below it and the copy button all take this one string, so they
        // can't differ.
        const link = linkForOthers(`/join/${code.code}`);
        // Revoking doesn't take the id out of `shown`, so the QR code has to be hidden by the
        // status as well.
        const isRevoked = status === 'revoked';
        return (
          <div key={id} className="acc-code" data-status={status}>
            <Row
              title={label || <span dir="ltr">{code.code}</span>}
              sub={<CodeFacts code={code} />}
              control={
                !isRevoked && (
                  <>
                    <Button aria-expanded={shown.has(id)} onClick={() => toggle(id)}>
                      {t(shown.has(id) ? 'access.hideQr' : 'access.showQr')}
                    </Button>
                    <Button className="wss-quiet-danger" disabled={busy} onClick={() => void revoke(code)}>
                      {t('access.revoke')}
                    </Button>
                  </>
                )
              }
            />
            {!isRevoked && shown.has(id) && (
              <div className="acc-qr">
                <QrCodeSvg value={link} size={184} label={t('access.qrLabel', { name: label || code.code })} />
                <span dir="ltr">{link}</span>
                <CopyLinkButton link={link} />
              </div>
            )}
          </div>
        );
      })}
    </Section>
  );
}

function CodeFacts({ code }: { code: JoinCodeRow }): ReactNode {
  const { t } = useTranslation();
  const { role, status, uses, maxUses, autoAccept } = code;
  // Parts that don't apply are false and drop out before joining. An active code with maxUses 1,
  // no uses yet and autoAccept off gives three: the role, 0 of 1 used, and that it asks first. A
  // null maxUses means there is no limit to name.
  const facts = [
    t(roleLabel(role)),
    maxUses === null ? t('access.used', { uses }) : t('access.usedOf', { uses, max: maxUses }),
    !autoAccept && t('access.asks'),
    status === 'revoked' && t('access.revoked'),
  ];
  return facts.filter(Boolean).join(' · ');
}

function NewCodes(props: JoinCodesProps & { onMade(codes: JoinCodeRow[]): void }): ReactNode {
  const { t } = useTranslation();
  const { door, roles, onMade } = props;
  const { busy, here, run, reload } = door;
  // The form starts with the first role and expects that there is one. The value is read at the
  // first drawing only; a later change of `roles` doesn't move the choice.
  const [role, setRole] = useState(roles[0]!);
  const [label, setLabel] = useState('');
  // Kept as text so that the field can be empty while somebody types; it becomes a number on
  // sending.
  const [count, setCount] = useState('1');
  const [isOneTime, setOneTime] = useState(false);
  // The switch in the form asks the opposite, whether joining needs approval, so it is on when
  // this is false.
  const [autoAccept, setAutoAccept] = useState(true);

  const create = (event: FormEvent): void => {
    event.preventDefault();
    void run(async () => {
      // The count ends up a whole number from 1 to MOST_AT_ONCE: "2.9" gives 2, "50" gives 20,
      // "-3" gives 1, and an empty field gives 0, which falls back to 1. Without the one-time
      // option maxUses is left out altogether, as spreading false adds nothing.
      const wish = {
        role,
        label: label.trim(),
        autoAccept,
        count: Math.min(MOST_AT_ONCE, Math.max(1, Math.trunc(Number(count)) || 1)),
        ...(isOneTime && { maxUses: 1 }),
      };
      const given = { body: wish, noRetry: true };
      // The answer may be one code or an array of them; wrapping and flattening makes a plain list
      // of both. `onMade` replaces the set of open QR codes, so earlier ones close, and the rows
      // that the reload brings are drawn open from the start.
      onMade([await ask('POST /workspaces/:workspace/invite-link', here, given)].flat());
      // Only the label is cleared. The role, the count and the options stay for the next batch.
      setLabel((now) => (now === label ? '' : now));
      await reload();
      showToast(t('access.codeCreated'), { kind: 'success' });
    }, 'access.saveFailed');
  };

  return (
    <form className="wss-form" onSubmit={create}>
      <div className="acc-pair">
        <label>
          {t('access.codeLabel')}
          <input
            className="ds-field"
            dir="auto"
            autoComplete="off"
            maxLength={80}
            placeholder={t('access.codeLabelPlaceholder')}
            value={label}
            onChange={(event) => setLabel(event.target.value)}
          />
        </label>
        <label>
          {t('access.codeCount')}
          <input
            className="ds-field"
            type="number"
            min={1}
            max={MOST_AT_ONCE}
            value={count}
            onChange={(event) => setCount(event.target.value)}
          />
        </label>
      </div>
      <Option title={t('access.oneTime')} sub={t('access.oneTimeSub')} isOn={isOneTime} onChange={setOneTime} />
      <Option
        title={t('access.approval')}
        sub={t('access.approvalSub')}
        isOn={!autoAccept}
        onChange={(isOn) => setAutoAccept(!isOn)}
      />
      <div className="wss-buttons">
        <RoleSelect label={t('access.codeRole')} roles={roles} chosen={role} onChoose={setRole} />
        <Button look="primary" type="submit" busy={busy}>
          {t('access.createCode')}
        </Button>
      </div>
    </form>
  );
}

function Option(props: {
  title: string;
  sub: string;
  isOn: boolean;
  onChange(isOn: boolean): void;
}): ReactNode {
  // The title serves twice, as the visible text and as the label of the switch.
  const { title, sub, isOn, onChange } = props;
  return (
    <div className="acc-option">
      <span>
        {title}
        <small>{sub}</small>
      </span>
      <Switch isOn={isOn} label={title} onChange={onChange} />
    </div>
  );
}
