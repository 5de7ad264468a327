// The people of a workspace: those who belong to it, those who are invited, and those who ask to join.

import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import { Row, Section, TabHeader } from '../../../core/kit/rows/rows.tsx';
import { ask } from '../../../core/service/ask.ts';
import { reasonFor } from '../../../core/service/network-error.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { LoadedRows } from '../loaded-rows.tsx';
import { roleLabel } from '../role-select.tsx';
import type { SettingsTabProps } from '../settings-host.ts';
import { InviteForm } from './invite-form.tsx';
import { MemberRows } from './member-rows.tsx';
import { PendingInvites } from './pending-invites.tsx';
import './members-tab.css';

/**
 * Reads members, invitations and join requests together and draws them below the form for
 * inviting. Changes go to the service first, and then everything is read again; no list is altered
 * here by hand, so the rows show what the service last answered. The rights decide what is asked
 * for and which parts are drawn. Role changes, removals and decisions on requests share one
 * helper, while the form and the pending invitations do their own sending and only ask for the new
 * reading.
 */
const ONCE = { noRetry: true };
const MEMBER_ROLE = 'PATCH /workspaces/:workspace/members/:member';

export function MembersTab({ workspace: { id }, rights, host, onUnsaved }: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  // Every route of this tab needs the workspace; the ones about a member or a request add their
  // own id to it.
  const here = { workspace: id };
  /** All or nothing: without an answer, nobody can say that nobody waits. */
  const read = async () => {
    // One failure fails the whole reading. Somebody who may not invite causes a single request,
    // for the members, and gets empty lists for the other two.
    const [members, invites, requests] = await Promise.all([
      ask('GET /workspaces/:workspace/members', here),
      rights.invite ? ask('GET /workspaces/:workspace/invites', here) : [],
      rights.invite ? ask('GET /workspaces/:workspace/join-requests', here) : [],
    ]);
    return { members, invites, requests };
  };
  const people = useAnswer('members', id, read, t('wss.loadFailed'));
  /** One change of who belongs here. */
  const change = async (act: () => Promise<unknown>): Promise<void> => {
    try {
      await act();
      // Reached only if the change went through; a failure skips it and goes to the toast.
      host.workspaceUpdated();
    } catch (error) {
      showToast(reasonFor(error, t('wss.members.changeFailed')), { kind: 'error' });
    }
    // Read again after a failure as well: the service may have made the change although its answer
    // got lost, or the list may have been out of date.
    await people.again();
  };
  const decide = (request: string, verdict: 'approve' | 'deny'): void => {
    // The literal type is kept, so the route is known to be one of two, ending in "approve" or
    // "deny", and not just any string.
    const route = `POST /workspaces/:workspace/join-requests/:request/${verdict}` as const;
    // Nothing has to wait for this or catch its errors, as a refused change is caught and shown
    // inside the helper.
    void change(() => ask(route, { ...here, request }, ONCE));
  };
  // Until there is an answer both lists are empty, so their sections are left out. Waiting and
  // failing are shown in one place only, the section of the members.
  const { invites = [], requests = [] } = people.answer ?? {};

  // The form stands outside the rows that wait for the answer, so a new reading or a failed one
  // doesn't take it away with the addresses typed in it.
  return (
    <>
      <TabHeader
        title={t('wss.members.title')}
        lede={t(rights.invite ? 'wss.members.ledeInvite' : 'wss.members.ledeAll')}
      />
      {rights.invite && (
        <InviteForm
          workspaceId={id}
          roles={rights.rolesToGive}
          onSent={() => void people.again()}
          onUnsaved={onUnsaved}
        />
      )}
      {requests.length > 0 && (
        <Section title={t('wss.members.requests')} testId="join-requests">
          {requests.map((request) => (
            <Row
              key={request.id}
              face={<UserAvatar name={request.displayName} size={36} decorative />}
              title={request.displayName}
              sub={`${request.email ?? ''} · ${t(roleLabel(request.role))}`}
              control={
                <>
                  <Button look="outline" onClick={() => decide(request.id, 'approve')}>
                    {t('wss.members.approve')}
                  </Button>
                  <Button onClick={() => decide(request.id, 'deny')}>{t('wss.members.deny')}</Button>
                </>
              }
            />
          ))}
        </Section>
      )}
      {invites.length > 0 && (
        <Section title={t('wss.members.pending')} testId="pending-invites">
          <PendingInvites
            workspaceId={id}
            invites={invites}
            roles={rights.rolesToGive}
            onChanged={people.again}
          />
        </Section>
      )}
      <Section title={t('wss.members.members')} testId="members">
        <LoadedRows loaded={people}>
          {({ members }) => (
            <MemberRows
              members={members}
              roles={rights.rolesToGive}
              isOwner={rights.remove}
              onChangeRole={({ id: member }, role) =>
                void change(() => ask(MEMBER_ROLE, { ...here, member }, { body: { role }, ...ONCE }))
              }
              onRemove={({ id: member }) =>
                void change(() =>
                  ask('DELETE /workspaces/:workspace/members/:member', { ...here, member }, ONCE),
                )
              }
            />
          )}
        </LoadedRows>
      </Section>
    </>
  );
}
