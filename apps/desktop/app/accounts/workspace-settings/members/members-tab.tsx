// The people of a workspace: those who belong to it, those who are invited, and those who ask to join.
import type { ReactNode } from 'react';
import type {
  WorkspaceInvite,
  WorkspaceJoinRequest,
  WorkspaceMember,
} from '#shared/service/workspace-admin.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import { apiFetch } from '../../../core/service/api-client.ts';
import { errText } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useLoaded } from '../../gates/use-loaded.ts';
import { Row, roleLabel, Section, TabHeader } from '../blocks.tsx';
import { LoadedRows } from '../loaded-rows.tsx';
import type { SettingsTabProps } from '../settings-host.ts';
import { InviteForm } from './invite-form.tsx';
import { MemberRows } from './member-rows.tsx';
import { PendingInvites } from './pending-invites.tsx';
import './members-tab.css';

/**
 * `rights.invite` decides whether invitations and join requests are fetched at all, and
 * `rights.rolesToGive` which roles the forms offer.
 */
export function MembersTab({ workspace: { id }, rights, host }: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  // The base of the requests made in this component. The id is encoded so that a slash or question
  // mark in it can't change the path.
  const route = `/workspaces/${encodeURIComponent(id)}`;
  // Loaded whatever the rights are. `LoadedRows` below gets the whole loading state, not just the
  // value as the other two lists do.
  const members = useLoaded(() => apiFetch<WorkspaceMember[]>('GET', `${route}/members`));
  // Without the right to invite, no request is made. The empty list counts as loaded, so the
  // section for it stays hidden.
  const invites = useLoaded(async () =>
    rights.invite ? apiFetch<WorkspaceInvite[]>('GET', `${route}/invites`) : [],
  );
  // Guarded by the same right, since approving and denying are offered from this list.
  const requests = useLoaded(async () =>
    rights.invite ? apiFetch<WorkspaceJoinRequest[]>('GET', `${route}/join-requests`) : [],
  );
  /** One change of who belongs here. */
  const change = async (method: string, below: string, body?: object): Promise<void> => {
    try {
      // `below` goes on the end of the workspace route: a role change for member `m1` becomes
      // PATCH on `/workspaces/<id>/members/m1`. `noRetry` is set because a change that is repeated
      // could be applied twice.
      await apiFetch(method, route + below, body, { noRetry: true });
      // Reached after a change that went through; a refused one jumps to the toast and the host
      // hears nothing.
      host.workspaceUpdated();
    } catch (error) {
      showToast(errText(error, t('wss.members.changeFailed')), { kind: 'error' });
    }
    // Outside the `try`, so the lists are fetched again after a failure too, for instance when
    // somebody else has already decided the request. Approving moves a person from one list to the
    // other, so both are needed. Invitations aren't touched by `change`; the invite form and the
    // pending list reload those themselves.
    await Promise.all([members.reload(), requests.reload()]);
  };
  // Loading and failure both count as nobody waiting: the section is left out and no error is
  // shown in its place.
  const waiting = requests.kind === 'ready' ? requests.value : [];
  // Treated the same way, so this section appears once there is at least one invitation to show.
  const pending = invites.kind === 'ready' ? invites.value : [];

  return (
    <>
      <TabHeader
        title={t('wss.members.title')}
        lede={t(rights.invite ? 'wss.members.ledeInvite' : 'wss.members.lede')}
      />
      {rights.invite && (
        <InviteForm workspaceId={id} roles={rights.rolesToGive} onSent={() => void invites.reload()} />
      )}
      {waiting.length > 0 && (
        <Section title={t('wss.members.requests')} testId="join-requests">
          {waiting.map((request) => (
            <Row
              key={request.id}
              face={<UserAvatar name={request.displayName} size={36} decorative />}
              title={request.displayName}
              sub={`${request.email ?? ''} · ${t(roleLabel(request.role))}`}
              control={
                <>
                  <Button
                    look="outline"
                    onClick={() => void change('POST', `/join-requests/${request.id}/approve`)}
                  >
                    {t('wss.members.approve')}
                  </Button>
                  <Button onClick={() => void change('POST', `/join-requests/${request.id}/deny`)}>
                    {t('wss.members.deny')}
                  </Button>
                </>
              }
            />
          ))}
        </Section>
      )}
      {pending.length > 0 && (
        <Section title={t('wss.members.pending')} testId="pending-invites">
          <PendingInvites
            workspaceId={id}
            invites={pending}
            roles={rights.rolesToGive}
            onChanged={invites.reload}
          />
        </Section>
      )}
      <Section title={t('wss.members.members')} testId="members">
        <LoadedRows loaded={members}>
          {(all) => (
            <MemberRows
              members={all}
              roles={rights.rolesToGive}
              isOwner={rights.remove}
              onChangeRole={({ id }, role) => void change('PATCH', `/members/${id}`, { role })}
              onRemove={({ id }) => void change('DELETE', `/members/${id}`)}
            />
          )}
        </LoadedRows>
      </Section>
    </>
  );
}
