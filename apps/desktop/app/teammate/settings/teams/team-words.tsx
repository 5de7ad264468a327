// How a team and its people are told of, in a line each.
import type { ReactNode } from 'react';
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { Face } from '../../face.tsx';
import { computerLine, relTime } from '../../thread/computers/computer-line.ts';
import { folderList } from '../../thread/rail/folder-list.ts';
import { teamSummary } from '../../thread/reach/team-reach.ts';
import type { TeamShare } from '../../thread/reach/use-team-share.ts';
import type { StepContext } from '../stack/step-context.ts';
import { summary } from './team-people.ts';

/**
 * Puts facts about teams, people and computers into translated lines, and draws the team's face
 * and summary. The functions keep no state: they get the translator and the records from the
 * caller, so the same input gives the same words, apart from the time in computersText. Counts
 * choose between separate keys for one and for several. The steps and the rail share these, which
 * keeps a team named alike in both.
 */
export function peopleCount(t: Translate, count: number): string {
  return t(count === 1 ? 'teammateStandalone.sum.personOne' : 'teammateStandalone.sum.people', { count });
}

/**
 * A personal space has a name of its own in its record, but it is replaced by fixed words here.
 */
export function teamName(t: Translate, { kind, name }: Team): string {
  return kind === 'personal' ? t('teammateStandalone.teams.justYou') : name;
}

/** What the person is in a team, and how many of their folders it can ask for. */
export function teamLine({ t, tm }: Pick<StepContext, 't' | 'tm'>, team: Team): string {
  if (team.kind === 'personal') return t('teammateStandalone.teams.justYouLine');
  const { id, memberCount: count } = team;
  const base = t(count === 1 ? 'teammateStandalone.teams.lineOne' : 'teammateStandalone.teams.line', {
    count,
    role: t(ROLE_IN_LINE[team.role] ?? 'teammateStandalone.role.memberLower'),
  });
  const { folders } = tm.state;
  // With no folders here, or no id to look them up by, a count of shared ones would say nothing,
  // so the line ends after the role.
  if (!folders.length || !id) return base;
  const shared = teamSummary(folders, [id])[id] ?? 0;
  // The count serves as index: 0 gives sharedNone, 1 gives sharedOne, and from 2 on the lookup is
  // undefined and falls to the plural.
  const words = ['teammate.teams.sharedNone', 'teammate.teams.sharedOne'][shared] ?? 'teammate.teams.shared';
  return `${base} · ${t(words, { count: shared })}`;
}

/**
 * Only these two have words of their own; another role, such as EDITOR or VIEWER, is told as
 * member.
 */
const ROLE_IN_LINE: Readonly<Record<string, string>> = {
  OWNER: 'teammateStandalone.role.ownerLower',
  ADMIN: 'teammateStandalone.role.adminLower',
};

/** The first two computers on which somebody shares folders. */
export function computersText(
  { t }: Pick<StepContext, 't'>,
  { computers }: TeamPerson,
  now = Date.now(),
): string {
  const sharing = computers.filter(({ shares }) => shares);
  // Two different cases end here: computers that share nothing, and no computers at all.
  if (!sharing.length) {
    return t(computers.length ? 'teammateStandalone.computer.noneSharing' : 'teammateStandalone.computer.none');
  }
  return sharing
    .slice(0, 2)
    .map((computer) => {
      const { key, params, ago } = computerLine(computer, now);
      // The age is passed as a function, so the translator can word it in its own locale. It is
      // negated to lie in the past, and a missing one counts as 0.
      return t(key, { ...params, ago: (locale: string) => relTime(-(ago ?? 0), locale) });
    })
    .join(' · ');
}

export interface AskLine {
  text: string;
  /** There is nothing that they can ask for. */
  none: boolean;
}

/** What somebody of the team can ask the person for. Null where nothing is shared from here. */
export function askLine(
  { t, locale }: Pick<StepContext, 't' | 'locale'>,
  share: Pick<TeamShare, 'active' | 'teamId' | 'teamName' | 'namesFor'>,
  { isMe, userId }: TeamPerson,
): AskLine | null {
  // One can't ask oneself, and without active sharing or a team there is nothing to tell. This
  // null hides the line, while an empty list of names below still gives a line that says so.
  if (isMe || !share.active || !share.teamId) return null;
  const names = share.namesFor(userId);
  if (!names.length) {
    return { text: t('teammate.thread.head.canAskNone', { team: share.teamName }), none: true };
  }
  // The list may name only some of the folders; more is the number left over and decides which
  // sentence is used.
  const { folders, more } = folderList(names, locale);
  const text =
    more > 0
      ? t('teammate.thread.head.canAskMore', { names: folders, count: more })
      : t('teammate.thread.head.canAskNames', { names: folders });
  return { text, none: false };
}

/** The person's own in the space that is theirs alone. */
export function TeamFace({ ctx: { sa }, team }: { ctx: Pick<StepContext, 'sa'>; team: Team }): ReactNode {
  // A shared team is drawn from its own name and id. The personal space uses the account, and
  // falls back to an empty name and the team's id while there is no account.
  if (team.kind !== 'personal') return <Face name={team.name} id={team.id} team />;
  const { account } = sa;
  return (
    <Face name={account?.displayName ?? ''} id={account?.id ?? team.id} url={account?.avatarUrl ?? null} />
  );
}

export interface SummaryLineProps {
  ctx: Pick<StepContext, 't'>;
  people: readonly TeamPerson[] | undefined;
  team: Team | null;
  testId?: string;
}

/** "5 people, 2 can answer now". */
export function SummaryLine({ ctx: { t }, people, team, testId }: SummaryLineProps): ReactNode {
  // With people undefined the count comes from the team, and nobody is counted as online.
  const { people: count, on } = summary(team, people);
  const words = peopleCount(t, count);
  return (
    <p className="tp-sum" data-testid={testId}>
      {on > 0 && <span className="tp-live" aria-hidden="true" />}
      {on > 0
        ? t('teammateStandalone.sum.join', {
            a: words,
            b: t(on === 1 ? 'teammateStandalone.sum.onOne' : 'teammateStandalone.sum.on', { count: on }),
          })
        : words}
    </p>
  );
}
