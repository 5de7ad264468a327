// What a folder's row says: where it lies, how far it has been read, and who may ask for its files.
import { sendsKey } from '#shared/teammate/rules/access.ts';
import { wordList } from '../../../../core/words/lists.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import type { FolderSends, FolderStatus, FolderWhere, FolderWho } from './folder-rows.ts';

/**
 * The kinds without figures or names have no case of their own: the kind itself is the last part
 * of the key, so 'osDenied' reads 'teammate.folders.osDenied'. Renaming a kind, or adding one,
 * therefore needs a text with the same name.
 */
export function statusWords(status: FolderStatus, t: Translate, locale: string): string {
  const say = (key: string, words?: Record<string, string>) => t(`teammate.folders.${key}`, words);
  switch (status.kind) {
    case 'reading':
      return status.pct === null ? say('readingStart') : say('reading', { pct: String(status.pct) });
    case 'ready':
      return status.leftOut > 0
        ? say('leftOut', { count: status.leftOut.toLocaleString(locale) })
        : say('upToDate');
    case 'away':
      return say('away', { drive: status.drive });
    default:
      return say(status.kind);
  }
}

/**
 * The first two kinds return early, and what remains has teams, with or without firms. Firms alone
 * use the same sentence as named teams. Next to teams they are added after a dot, so a folder for
 * Studio and Tax & Co names Studio first and the firm in the second half.
 */
export function whoWords(who: FolderWho, t: Translate, locale: string): string {
  const list = (names: readonly string[]) => wordList(names, locale);
  if (who.kind === 'you') return t('teammate.share.home.onlyYou');
  if (who.kind === 'firms') return t('teammate.folders.whoTeams', { teams: list(who.firms) });
  const { some, firms } = who;
  const words =
    who.kind === 'every-team'
      ? t(some ? 'teammate.folders.whoSomeAll' : 'teammate.share.home.everyTeam')
      : t(some ? 'teammate.folders.whoSome' : 'teammate.folders.whoTeams', { teams: list(who.teams) });
  return firms.length > 0 ? `${words} · ${t('teammate.share.home.alsoFirms', { firms: list(firms) })}` : words;
}

/** Whether files go without a question. Empty where the person decides about each. */
export function sendsWords(sends: readonly FolderSends[], t: Translate): string {
  // Also true for an empty list, so from here on there is at least one entry and said[0] exists.
  if (sends.every((one) => one.sends === 'ask')) return '';
  const said = sends.map((one) => {
    const { key, params } = sendsKey(one, one.team);
    // The presence of params marks a text that already names its team.
    return { how: t(key, params), team: one.team.name, isNamed: params !== undefined };
  });
  // Teams that are treated alike share one sentence, which is not repeated for each.
  if (new Set(said.map(({ how }) => how)).size === 1) return said[0]!.how;
  // Where they differ, each sentence has to say which team it is about. One that names its team
  // stays as it is, and any other is wrapped together with the team's name.
  return said
    .map(({ how, team, isNamed }) => (isNamed ? how : t('teammate.folders.sendsAt', { team, how })))
    .join(' · ');
}

/** Empty where nothing is known. */
export function whereWords(where: FolderWhere, t: Translate): string {
  if (!where) return '';
  return where.kind === 'home' ? t('teammate.folders.inHome') : t('teammate.folders.in', { name: where.name });
}
