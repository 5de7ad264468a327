// The line of a rule that sends without being a grant.
import type { Translate } from '../../../core/words/translate.ts';
import type { StandingRule } from '../client/types.ts';
import { capFirst } from '../words/word-pieces.ts';
import { type SendsLine, type SendsTo, sendsTo } from './sends-line.ts';

/** `what`: how the rule says it. `own`: the names of its teams, where they are known. */
export function ruleLine(
  t: Translate,
  locale: string,
  { origin, folderName: folder, who, teamIds }: Pick<StandingRule, 'origin' | 'folderName' | 'who' | 'teamIds'>,
  what: string,
  own: readonly string[] | null | undefined,
  all: readonly string[],
): SendsLine {
  const teams = own ?? all;
  const isForAll = teams.length === 0 || all.every((team) => teams.includes(team));
  // Its teams are known, and the person is in none of them any more.
  const isLeft = who.kind === 'team' && Boolean(teamIds?.length) && own?.length === 0 && all.length > 0;
  return {
    what:
      origin === 'folder-switch' && folder
        ? t('teammate.remember.row.folderAll', { folder })
        : capFirst(what, locale),
    to: receivers(),
    ...(who.kind === 'team' && !isLeft && { note: t('teammate.remember.row.joinLater') }),
  };

  function receivers(): SendsTo {
    if (isLeft) return { kind: 'one', label: t('teammate.remember.row.leftTeam') };
    switch (who.kind) {
      case 'anyone':
        return sendsTo(t, locale, all, 'teams', true);
      case 'team':
        return isForAll ? sendsTo(t, locale, all, 'teams', true) : sendsTo(t, locale, teams, 'teams');
      case 'people':
        return sendsTo(t, locale, who.names, 'people');
      case 'firm':
        return sendsTo(t, locale, who.names, 'firms');
    }
  }
}

/** The names of the teams that a rule for the team was made for. Null where it isn't known, or for any other rule. */
export function teamsOfRule(
  { who, teamIds }: Pick<StandingRule, 'who' | 'teamIds'>,
  teamName: (id: string) => string | undefined,
): string[] | null {
  if (who.kind !== 'team' || !teamIds) return null;
  return teamIds.flatMap((id) => teamName(id) ?? []);
}
