// The heading of a menu in which something new is chosen: where that will lie.
import { localWorkspaceNameI18nKey, localWorkspaceNewI18nKey } from '../../core/private-mode/this-computer.ts';
import type { Translate } from '../../core/words/translate.ts';

/** The workspace on this computer has a name that already begins with "on". */
export function createHeading(place: string, t: Translate): string {
  const isHere = place === t(localWorkspaceNameI18nKey());
  return isHere ? t(localWorkspaceNewI18nKey()) : `${t('drive.createIn')} ${place}`;
}
