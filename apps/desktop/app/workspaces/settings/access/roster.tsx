// Invites everybody on a pasted list at once.

import { type FormEvent, type ReactNode, useId, useState } from 'react';
import type { WorkspaceRole } from '#shared/service/workspace-admin.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { Row, Section } from '../../../core/kit/rows/rows.tsx';
import { ask } from '../../../core/service/ask.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { piecesOf } from '../../invites.ts';
import { emailsInText } from '../members/emails-in-text.ts';
import { RoleSelect } from '../role-select.tsx';
import { useNoteUnsaved } from '../use-note-unsaved.ts';
import type { AccessDoor } from './use-access.ts';

/**
 * The parent supplies a non-empty `roles`, since the first one becomes the preselected role, and a
 * `door` from `useAccess`, whose `run` carries the invitation out and reports its failures.
 */
export interface RosterProps {
  door: AccessDoor;
  roles: readonly WorkspaceRole[];
  /** Hears whether there is a list in the field. */
  onUnsaved(isUnsaved: boolean): void;
}

export function Roster({ door, roles, onUnsaved }: RosterProps): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const [field, setField] = useState('');
  // The first role is taken once, when the component mounts. A later change of `roles` leaves the
  // chosen role as it is.
  const [role, setRole] = useState(roles[0]!);
  const { busy, here, run } = door;
  // Spaces and line breaks alone don't count as a list, so they raise no unsaved warning.
  useNoteUnsaved(field.trim() !== '', onUnsaved);

  const invite = (event: FormEvent): void => {
    event.preventDefault();
    if (busy) return;
    // Mail programs copy people as "Ada L. <ada@x.test>".
    const emails = /[<>]/.test(field) ? emailsInText(field) : piecesOf(field);
    // With no address to send, no request goes out, and the text stays in the field to be
    // corrected.
    if (emails.length === 0) {
      showToast(t('access.rosterEmpty'), { kind: 'error' });
      return;
    }
    // `run` catches a failure, shows it as a toast and resolves to false, so the promise needs no
    // handling here. After a failed request the lines below `ask` are not reached, and the pasted
    // list stays.
    void run(async () => {
      const given = { body: { emails, role }, noRetry: true };
      const answer = await ask('POST /workspaces/:workspace/bulk-invite', here, given);
      const { invited, total, skipped } = answer;
      // A missing `skipped` counts as nobody skipped. The check also guards the `length` and
      // `join` below.
      const isSkipped = Array.isArray(skipped) && skipped.length > 0;
      const text = isSkipped
        ? t('access.rosterResultSkipped', { invited, total, skipped: skipped.length })
        : t('access.rosterResult', { invited, total });
      // An answer that invited nobody is shown as an error although the request went through, and
      // the field keeps its text. With 5 addresses, 3 invited and 2 skipped, the toast is a
      // success and the field then holds the 2 skipped ones, one per line, ready for another try.
      showToast(text, { kind: invited > 0 ? 'success' : 'error' });
      // Which ones were skipped can be seen, and put right.
      if (invited > 0) setField(isSkipped ? skipped.join('\n') : '');
    }, 'access.failed');
  };

  return (
    <Section title={t('access.roster')} testId="roster">
      <form onSubmit={invite}>
        <Row
          stack
          labels={id}
          title={t('access.rosterField')}
          sub={t('access.rosterSub')}
          control={
            <>
              <textarea
                id={id}
                className="ds-field"
                dir="ltr"
                rows={3}
                spellCheck={false}
                readOnly={busy}
                value={field}
                onChange={(event) => setField(event.target.value)}
              />
              <RoleSelect label={t('access.rosterRole')} roles={roles} chosen={role} onChoose={setRole} />
              <Button look="outline" type="submit" disabled={busy}>
                {t('access.rosterInvite')}
              </Button>
            </>
          }
        />
      </form>
    </Section>
  );
}
