// The people who belong to the workspace.
import { type ReactNode, useEffect, useState } from 'react';
import type { WorkspaceMember } from '#shared/service/workspace-admin.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useArrival } from '../../core/kit/movement/arrival.ts';
import { ask } from '../../core/service/ask.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { HubSection } from './hub-section.tsx';
import { MemberRow, TeamSkeleton } from './member-row.tsx';

/** The workspace's settings have the rest. */
const MOST_SHOWN = 8;

export function TeamSection({ workspaceId, onSeeAll }: { workspaceId: string; onSeeAll?(): void }): ReactNode {
  const { t } = useTranslation();
  const [members, setMembers] = useState<WorkspaceMember[] | 'failed' | null>(null);
  const [round, setRound] = useState(0);
  const you = useStore(session, ({ user }) => user?.id);
  const list = useArrival<HTMLUListElement>(Array.isArray(members) ? 'team' : null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again.
  useEffect(() => {
    let isShown = true;
    const show = (next: typeof members) => isShown && setMembers(next);
    ask('GET /workspaces/:workspace/members', { workspace: workspaceId }, { silent: true }).then(
      (answer) => show(Array.isArray(answer) ? answer : []),
      () => show('failed'),
    );
    return () => {
      isShown = false;
    };
  }, [workspaceId, round]);

  const count = Array.isArray(members) ? members.length : 0;
  const retry = (): void => {
    setMembers(null);
    setRound(round + 1);
  };
  return (
    <HubSection
      title={t('workspaceHub.team.title')}
      testid="hub-team"
      action={onSeeAll && count > 0 && <Button onClick={onSeeAll}>{t('workspaceHub.team.all')}</Button>}
    >
      {members === null && <TeamSkeleton />}
      {members === 'failed' && (
        <p className="hub-note" role="status">
          {t('workspaceHub.team.failed')} <Button onClick={retry}>{t('common.retry')}</Button>
        </p>
      )}
      {Array.isArray(members) && (
        <ul className="hub-team" ref={list}>
          {members.slice(0, MOST_SHOWN).map(({ id, role, ...user }) => (
            <MemberRow key={id} member={{ userId: id, role, user }} isYou={id === you} />
          ))}
        </ul>
      )}
    </HubSection>
  );
}
