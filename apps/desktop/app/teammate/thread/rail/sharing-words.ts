// What the person shares, in a sentence.
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import type { TeamShare } from '../reach/use-team-share.ts';
import { folderList } from './folder-list.ts';

/**
 * The order of the checks matters: a pause hides everything else, even folders that are shared.
 * Only then does it count whether there is a team, and whether anything is shared with it.
 */
export function sharingWords(
  { state: { paused, folders } }: { state: Pick<TeammateModel['state'], 'paused' | 'folders'> },
  { teamId, teamName: team, teamNames }: Pick<TeamShare, 'teamId' | 'teamName' | 'teamNames'>,
  t: Translate,
  locale: string,
): string {
  if (paused) return t('teammate.share.home.paused');
  if (!teamId) {
    // Without a team the folder rules themselves decide: one whose mode isn't "never" is enough,
    // and an empty list counts as sharing nothing.
    const isSharing = folders.some(({ mode }) => mode !== 'never');
    return t(isSharing ? 'teammate.thread.rail.sharingSelf' : 'teammate.thread.rail.sharingNone');
  }
  if (!teamNames.length) return t('teammate.thread.rail.sharingNothing', { team });
  // From A, B and C come "A, B" and a count of 1.
  const { folders: names, more: count } = folderList(teamNames, locale);
  return count
    ? t('teammate.thread.rail.sharingMore', { team, folders: names, count })
    : t('teammate.thread.rail.sharingNames', { team, folders: names });
}
