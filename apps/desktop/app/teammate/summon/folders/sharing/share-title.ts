// What the sharing sheet is called: by whom it is for.
import { useMemo } from 'react';
import { useTeamShare } from '../../../thread/reach/use-team-share.ts';
import type { ThreadEnv } from '../../../thread/thread-env.ts';
import type { Named } from '../mine/folder-rows.ts';

export interface ShareTitle {
  title: string;
  lede: string;
}

/** The one that is asked for, else the current team, else the first; null for whoever has none. */
export function sharedTeam(
  { teams, teamId: currentId }: { teams: readonly Named[]; teamId: string | null },
  teamId: string | null,
): Named | null {
  const of = (id: string | null) => teams.find((team) => team.id === id);
  return of(teamId) ?? of(currentId) ?? teams[0] ?? null;
}

export function useTeamShareTitle(
  { t, tm, host }: Pick<ThreadEnv, 't' | 'tm' | 'host'>,
  teamId: string | null,
  forName: string | null,
  /** One of which the person is a client: teams have nothing to do with it. */
  firm?: string,
): ShareTitle {
  const share = useTeamShare(tm, host);
  const team = firm ?? sharedTeam(share, teamId)?.name;
  return useMemo(() => {
    if (!team) return { title: t('teammate.share.home.titleSelf'), lede: t('teammate.share.home.ledeSelf') };
    if (!forName)
      return { title: t('teammate.share.team.title', { team }), lede: t('teammate.share.home.lede', { team }) };
    const words = { name: forName, team };
    return { title: t('teammate.share.home.titleFor', words), lede: t('teammate.share.home.ledeFor', words) };
  }, [t, team, forName]);
}
