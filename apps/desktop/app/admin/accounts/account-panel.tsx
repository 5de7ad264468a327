// The account that was looked up. What is typed here is about this person alone.
import { type FormEvent, type ReactNode, useState } from 'react';
import type { FoundAccount } from '#shared/service/admin/accounts.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { Field, Panel, Pill } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import { WorkspaceFolders } from './folders.tsx';
import { useRunAction } from './run-action.ts';

export interface AccountPanelProps {
  found: FoundAccount;
  /** Looks the person up again, by a new address when they have one. */
  refresh(email?: string): Promise<void>;
}

export function AccountPanel({ found: { account, workspaces, roles }, refresh }: AccountPanelProps): ReactNode {
  const { id, email, displayName, createdAt, emailVerified, suspended } = account;
  // Both fields start from the account and then belong to whoever types. A new `found` doesn't
  // refill them; the parent sets a key from the lookup, and a changed key mounts a fresh panel.
  const [name, setName] = useState(displayName ?? '');
  const [newEmail, setNewEmail] = useState(email ?? '');
  const [reason, setReason] = useState('');
  // The person who is signed in here. Their id is compared with the account's below, so the form
  // for suspending isn't offered on one's own account.
  const { user } = useStore(session);
  // One `run` and one `busy` serve the whole panel, and `WorkspaceFolders` gets the same pair, so
  // an action in one place also holds back the buttons in the others.
  const { run, busy } = useRunAction();
  const route = `/api/v1/sys-admin/accounts/${encodeURIComponent(id)}`;

  // Wraps an action as a submit handler. The default is prevented before `busy` is looked at;
  // otherwise a submit during a running action would make the browser send the form and load the
  // page anew.
  const submitting = (act: () => unknown) => (event: FormEvent) => {
    event.preventDefault();
    if (!busy) void act();
  };
  // `run` gets the message, the request and the follow-up. The address hasn't changed, so
  // `refresh` needs no argument.
  const rename = () =>
    run(
      'Name changed',
      () => api('POST', `${route}/name`, { displayName: name }),
      () => refresh(),
    );
  const changeAddress = async () => {
    // Trimmed once and used in the question, the request and the refresh, so the address that was
    // agreed to is the one that is sent.
    const next = newEmail.trim();
    const body = `${displayName} is reached at ${next} then, no longer at ${email}. Whoever reads the mail there can sign in as them.`;
    const question = { title: 'Change the address?', confirmLabel: 'Change address' };
    // Declining ends it before any request, and the typed address stays in the field.
    if (!(await showConfirmOverlay(body, question))) return;
    // The refresh gets the new address, because the account is looked up by email and the old one
    // no longer belongs to it.
    await run(
      'Address changed. They get a code to confirm it.',
      () => api('POST', `${route}/address`, { email: next }),
      () => refresh(next),
    );
  };
  // The trimmed reason goes to the service and is shown in the facts above once the account is
  // suspended. The button needs more than blanks, so an empty reason isn't sent from the form.
  const suspend = async () => {
    const body = `${displayName} (${email}) is signed out everywhere at once, and can’t sign in until somebody reinstates them. Nothing of theirs is lost.`;
    const title = `Suspend ${displayName}?`;
    if (!(await showConfirmOverlay(body, { title, confirmLabel: 'Suspend', danger: true }))) return;
    await run(
      'Account suspended ✓',
      () => api('POST', `${route}/suspend`, { reason: reason.trim() }),
      () => {
        // The reason lives in the panel, not in the form that disappears. Without this it would be
        // back in the field if the account were reinstated while the same panel is open.
        setReason('');
        // Returned so that `run` gets the promise of the new lookup and can wait for it.
        return refresh();
      },
    );
  };
  // No question comes first, unlike suspending: this gives access back, and the account can be
  // suspended again.
  const reinstate = () =>
    run(
      'Account reinstated ✓',
      () => api('POST', `${route}/reinstate`, {}),
      () => refresh(),
    );

  return (
    <Panel
      title={displayName}
      subtitle={email}
      actions={
        <>
          {!emailVerified && <Pill tone="warn">Address not confirmed</Pill>}
          <Pill tone={suspended ? 'bad' : 'good'}>{suspended ? 'Suspended' : 'In service'}</Pill>
        </>
      }
    >
      <dl className="sa-facts">
        <dt>Id</dt>
        <dd>{id}</dd>
        <dt>Since</dt>
        <dd>{createdAt ? new Date(createdAt).toLocaleDateString() : '—'}</dd>
        {suspended && (
          <>
            <dt>Suspended</dt>
            <dd>
              {new Date(suspended.at).toLocaleString()}, by {suspended.by}: {suspended.reason}
            </dd>
          </>
        )}
      </dl>
      <form className="sa-form" onSubmit={submitting(rename)}>
        <Field label="Name">
          <input className="ds-field" value={name} onChange={({ target }) => setName(target.value)} />
        </Field>
        <Button type="submit" look="outline" disabled={busy || !name.trim() || name === displayName}>
          Change name
        </Button>
      </form>
      <form className="sa-form" onSubmit={submitting(changeAddress)}>
        <Field label="New email">
          <input
            className="ds-field"
            inputMode="email"
            autoComplete="off"
            value={newEmail}
            onChange={({ target }) => setNewEmail(target.value)}
          />
        </Field>
        <Button type="submit" look="outline" disabled={busy || !newEmail.trim() || newEmail.trim() === email}>
          Change address
        </Button>
      </form>
      {suspended ? (
        <div>
          <Button look="outline" busy={busy} onClick={() => void reinstate()}>
            Reinstate
          </Button>
        </div>
      ) : (
        id !== user?.id && (
          <form className="sa-form" onSubmit={submitting(suspend)}>
            <Field label="Why this account is suspended">
              <input className="ds-field" value={reason} onChange={({ target }) => setReason(target.value)} />
            </Field>
            <Button type="submit" look="danger" disabled={busy || !reason.trim()}>
              Suspend…
            </Button>
          </form>
        )
      )}
      <WorkspaceFolders workspaces={workspaces} roles={roles} run={run} busy={busy} />
    </Panel>
  );
}
